import type { TwoFactorMode } from '../security/two-factor.ts';

/** Runs once, after the dialog's action succeeded. */
type Done = () => void;

interface AdminUserAction {
  /** The account that an operator's dialog is about. */
  user: { id: string; email: string; name: string | null; role: string | null };
}

interface ApiKeyReference {
  keyId: string;
  keyName: string;
  keyPrefix: string;
}

/** The account's dialogs by id, each with what its opener hands it. */
export interface ModalPayload {
  'create-organization': { dismissible?: boolean; onCreatedAction?: (organizationId: string) => void };
  'invite-member': { organizationId: string };
  'delete-organization': { organizationId: string; organizationName: string; mode?: 'delete' | 'leave' };
  'create-project': { onCreatedAction?: (projectId: string) => void };
  'delete-project': { projectId: string; projectName: string };
  'two-factor': { mode?: TwoFactorMode; lateCodes?: string[] };
  'revoke-sessions': { onRevokedAction?: Done };
  'create-api-key': null;
  'view-api-key': { key: string; keyPrefix: string; name: string };
  'revoke-api-key': ApiKeyReference;
  'send-feedback': null;
  'add-passkey': { onAddedAction?: Done };
  'delete-passkey': { passkeyId: string; passkeyName: string; onDeletedAction?: Done };
}

export interface AdminModalPayload {
  'delete-org': { organization: { id: string; name: string } };
  'bulk-delete-orgs': { organizationIds: string[]; onDeletedAction?: Done };
  'ban-user': AdminUserAction;
  'unban-user': AdminUserAction;
  'delete-user': AdminUserAction;
  'change-user-role': AdminUserAction;
  'revoke-user-sessions': AdminUserAction;
  'admin-revoke-api-key': ApiKeyReference & { ownerLabel: string };
  'bulk-delete-users': { userIds: string[]; onDeletedAction?: Done };
  'edit-credits': { userId: string; currentCredits: number };
}

export type ModalName = keyof (ModalPayload & AdminModalPayload);
export type ModalData<Name extends ModalName = ModalName> = (ModalPayload & AdminModalPayload)[Name];
