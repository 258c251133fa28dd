import type { ModalName } from '@orvelle/app-core/modals/modal-payloads.ts';
import { type ComponentType, lazy } from 'react';

const modal = <Export extends string>(
  name: ModalName,
  load: () => Promise<Record<NoInfer<Export>, ComponentType>>,
  exported: Export,
) => ({ name, Modal: lazy<ComponentType>(async () => ({ default: (await load())[exported] })) });

const adminModals = () => import('./admin-modals.tsx');

/** Each dialog is a chunk of its own, and reads its entry with `useModal`. A name without a row draws nothing. */
export const MODALS = [
  modal('ban-user', adminModals, 'AdminBanUserModalBinding'),
  modal('unban-user', adminModals, 'AdminUnbanUserModalBinding'),
  modal('delete-user', adminModals, 'AdminDeleteUserModalBinding'),
  modal('change-user-role', adminModals, 'AdminChangeUserRoleModalBinding'),
  modal('revoke-user-sessions', adminModals, 'AdminRevokeUserSessionsModalBinding'),
  modal('edit-credits', adminModals, 'AdminEditCreditsModalBinding'),
  modal('delete-org', adminModals, 'AdminDeleteOrgModalBinding'),
  modal('bulk-delete-orgs', adminModals, 'AdminBulkDeleteOrgsModalBinding'),
  modal('bulk-delete-users', adminModals, 'AdminBulkDeleteUsersModalBinding'),
  modal('admin-revoke-api-key', adminModals, 'AdminRevokeApiKeyModalBinding'),
  modal('create-organization', () => import('./create-organization-modal.tsx'), 'CreateOrganizationModal'),
  modal('invite-member', () => import('./invite-member-modal.tsx'), 'InviteMemberModal'),
  modal('delete-organization', () => import('./delete-organization-modal.tsx'), 'DeleteOrganizationModal'),
  modal('create-project', () => import('./create-project-modal.tsx'), 'CreateProjectModal'),
  modal('delete-project', () => import('./delete-project-modal.tsx'), 'DeleteProjectModal'),
  modal('two-factor', () => import('./two-factor-modal.tsx'), 'TwoFactorModal'),
  modal('revoke-sessions', () => import('./revoke-sessions-modal.tsx'), 'RevokeSessionsModal'),
  modal('create-api-key', () => import('./api-key-modals.tsx'), 'CreateApiKeyModal'),
  modal('view-api-key', () => import('./api-key-modals.tsx'), 'ViewApiKeyModal'),
  modal('revoke-api-key', () => import('./api-key-modals.tsx'), 'RevokeApiKeyModal'),
  modal('send-feedback', () => import('./send-feedback-modal.tsx'), 'SendFeedbackModal'),
];
