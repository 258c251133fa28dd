import type { AuditLogEntry, EntityDisplay } from '../admin/admin-rows.ts';
import type { Outlines } from './outline.ts';

export interface AccountRoutes {
  /** Unlike an update of the user, this also stops a series of e-mails that is under way. */
  '/email/preference': { post: { json: { optIn: boolean } } };
  /** The audit log of the active workspace, newest first. */
  '/audit': {
    get: {
      query: Record<string, string>;
      answer: { logs: Omit<AuditLogEntry, keyof EntityDisplay>[]; total: number };
    };
  };
}

export const AUDIT_ENTRY = {
  id: 'string',
  timestamp: 'string',
  actorType: 'string',
  actor: 'object',
  'impersonator?': 'object',
  action: 'string',
  entityType: 'string',
  entityId: 'string',
} as const;

export const accountAnswers = {
  '/audit': { logs: [AUDIT_ENTRY], total: 'number' },
} satisfies Outlines<AccountRoutes>;
