import type { AuditLogEntry, EntityDisplay } from '../admin/admin-rows.ts';

export interface AccountRoutes {
  /** Unlike the user update, it also stops the series of e-mails that are under way. */
  '/email/preference': { post: { json: { optIn: boolean } } };
  /** The active workspace's entries, newest first. */
  '/audit': {
    get: {
      query: Record<string, string>;
      answer: { logs: Omit<AuditLogEntry, keyof EntityDisplay>[]; total: number };
    };
  };
}
