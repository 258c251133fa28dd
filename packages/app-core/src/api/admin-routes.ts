import type { FeedbackStatus } from '@orvelle/config/feedback.ts';
import type {
  EmailAnalytics,
  EmailDeliverability,
  EmailLogPage,
  EmailSuppression,
} from '@orvelle/utils/email-records.ts';
import type {
  AdminApiKeyRow,
  AdminLedgerRow,
  AdminOrganizationRow,
  AdminUserAssets,
  AnnouncementDraft,
  AnnouncementReach,
  AnnouncementRecord,
  AuditLogEntry,
  FeedbackItem,
} from '../admin/admin-rows.ts';
import type { FinanceOverview, FinanceRange } from '../admin/finance-overview.ts';

interface Collection<List extends string, Row> {
  get: { query: Record<string, string>; answer: Record<List, Row[]> & { total: number } };
}

export interface BulkDeleteCounts {
  deleted: number;
  failed: number;
  /** Ids that matched nothing. Only told of workspaces. */
  unmatched?: number;
}

export interface AdminRoutes {
  '/admin': { get: { query: { range: FinanceRange }; answer: FinanceOverview } };
  /** The service has two ways to make these rows, and either may leave any field out. */
  '/admin/users': Collection<'users', unknown>;
  '/admin/users/:id': { get: { answer: { user?: unknown } } };
  '/admin/users/:id/assets': { get: { answer: AdminUserAssets } };
  '/admin/users/:id/billing': { put: { json: { credits: number } } };
  '/admin/users/bulk-delete': { post: { json: { userIds: string[] }; answer: BulkDeleteCounts } };
  '/admin/organizations': Collection<'organizations', AdminOrganizationRow>;
  '/admin/organizations/:id': { get: { answer: { organization?: AdminOrganizationRow } }; delete: object };
  '/admin/organizations/bulk-delete': {
    post: { json: { organizationIds: string[] }; answer: BulkDeleteCounts };
  };
  '/admin/api-keys': Collection<'keys', AdminApiKeyRow>;
  '/admin/api-keys/:id': { delete: object };
  '/admin/audit-logs': Collection<'logs', AuditLogEntry>;
  '/admin/billing-logs': Collection<'logs', AdminLedgerRow>;
  '/admin/announcements': Collection<'items', AnnouncementRecord> & { post: { json: AnnouncementDraft } };
  '/admin/announcements/test': { post: { json: AnnouncementDraft } };
  '/admin/announcements/subscribers': { get: { answer: AnnouncementReach } };
  '/admin/announcements/:id': { delete: object };
  '/admin/feedback': Collection<'items', FeedbackItem>;
  '/admin/feedback/:id': { patch: { json: { status: FeedbackStatus } } };
  '/admin/email-analytics': { get: { query: { startDate: string }; answer: EmailAnalytics } };
  '/admin/emails/deliverability': { get: { query: { startDate: string }; answer: EmailDeliverability } };
  '/admin/emails/log': { get: { query: Record<string, string>; answer: EmailLogPage } };
  '/admin/emails/suppressions': Collection<'items', EmailSuppression>;
  '/admin/emails/suppressions/:address': { delete: object };
}
