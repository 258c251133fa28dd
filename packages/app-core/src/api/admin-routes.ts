import type {
  AdminApiKeyRow,
  AdminLedgerRow,
  AdminOrganizationRow,
  AnnouncementRecord,
  AuditLogEntry,
} from '../admin/admin-rows.ts';

interface Collection<List extends string, Row> {
  get: { query: Record<string, string>; answer: Record<List, Row[]> & { total: number } };
}

export interface AdminRoutes {
  /** The service has two ways to make these rows, and either may leave any field out. */
  '/admin/users': Collection<'users', unknown>;
  '/admin/organizations': Collection<'organizations', AdminOrganizationRow>;
  '/admin/api-keys': Collection<'keys', AdminApiKeyRow>;
  '/admin/audit-logs': Collection<'logs', AuditLogEntry>;
  '/admin/billing-logs': Collection<'logs', AdminLedgerRow>;
  '/admin/announcements': Collection<'items', AnnouncementRecord>;
}
