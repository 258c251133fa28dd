// The rows of the admin collections, as tables, sheets and dialogs work with them.

export type AdminEntityType = 'user' | 'organization';

/** The name, picture and e-mail address of the account or workspace that a row of a log is about. */
export interface EntityDisplay {
  entityName: string | null;
  entityImage: string | null;
  entityEmail: string | null;
}

/** The credits that an account has used with the assistant, what those cost, and what was paid for them. */
export interface UserEconomics {
  usedCredits: number;
  costUsd: number;
  revenueUsd: number;
  profitUsd: number;
  /** False when some use has no recorded cost: the profit is then lower than shown. */
  costComplete: boolean;
  /** True when payments in other currencies were left out. The profit is then higher than shown. */
  revenueOtherCurrency: boolean;
}

export interface AdminUserRow {
  id: string;
  name: string | null;
  email: string;
  image: string | null;
  role: string | null;
  banned: boolean | null;
  banReason: string | null;
  banExpires: string | null;
  emailVerified: boolean;
  twoFactorEnabled: boolean | null;
  country: string | null;
  createdAt: string;
  lastActiveAt: string | null;
  credits: number;
  economics: UserEconomics | null;
  netWorthUsd: string | null;
}

export interface AdminAssetsHolding {
  id: string;
  name: string;
  typeLabel: string;
  side: string;
  /** In the workspace's base currency. A debt is the amount owed. */
  value?: string | null;
  status: string;
}

export interface AdminAssetsWorkspace {
  organizationId: string;
  name: string;
  isPersonal: boolean;
  baseCurrency: string;
  holdings: AdminAssetsHolding[];
  total?: string | null;
}

export interface AdminUserAssets {
  workspaces: AdminAssetsWorkspace[];
  netWorthUsd?: string | null;
}

export interface AdminOrganizationRow {
  id: string;
  name: string;
  slug: string;
  logo: string | null;
  memberCount: number;
  createdAt: string;
}

export interface AdminApiKeyRow {
  id: string;
  name?: string | null;
  prefix?: string | null;
  /** The first characters of the key, which are all that the service keeps readable. */
  start?: string | null;
  userId: string;
  ownerName?: string | null;
  ownerEmail?: string | null;
  createdAt: string;
  lastRequest?: string | null;
  /** Only `false` means disabled: a key for which the service stores nothing here works. */
  enabled?: boolean | null;
}

export type AuditActor =
  | { kind: 'user'; id: string; name: string; email: string }
  | { kind: 'deleted'; id: string }
  | { kind: 'system' };

export interface AuditLogEntry extends EntityDisplay {
  id: string;
  timestamp: string;
  actorId: string | null;
  /** "admin" for an operator; anything else is a user. */
  actorType: string;
  actorEmail: string | null;
  actor: AuditActor;
  /** The operator who was signed in as `actor` at the time, if there was one. */
  impersonator: AuditActor | null;
  /** Dotted, as in "member.invitation_sent". */
  action: string;
  entityType: string;
  entityId: string;
  orgId: string | null;
  metadata: Record<string, unknown> | null;
  ipAddress: string | null;
  userAgent: string | null;
}

/** One movement of a credit balance. Its figures are numbers or decimal strings, as served. */
export interface AdminLedgerRow extends EntityDisplay {
  id: string;
  createdAt: string;
  entityType: AdminEntityType;
  entityId: string;
  type: string;
  /** Negative when credits were drawn. */
  amount: number | string;
  creditsBefore: number | string;
  creditsAfter: number | string;
  source: string;
  description: string;
  stripeInvoiceId: string | null;
  polarOrderId: string | null;
  metadata: Record<string, unknown> | null;
}

export interface AnnouncementRecord {
  id: string;
  title: string;
  /** HTML. */
  message: string;
  channelInApp: boolean;
  channelEmail: boolean;
  channelSms: boolean;
  createdAt: string;
  createdBy: { name?: string | null; email?: string | null } | null;
}

/** How many accounts each channel would reach. */
export type AnnouncementReach = Record<'inApp' | 'email' | 'sms', number>;

export interface AnnouncementDraft {
  title: string;
  /** HTML. */
  message: string;
  channels: Record<keyof AnnouncementReach, boolean>;
}

/** A report that a person has sent. Its kind, status and surface may be newer than this build. */
export interface FeedbackItem {
  id: string;
  kind: string;
  title: string;
  details: string;
  where?: string | null;
  expected?: string | null;
  actual?: string | null;
  status: string;
  surface: string;
  client?: string | null;
  appVersion?: string | null;
  /** Null once the sender's account is gone. */
  userEmail?: string | null;
  userName?: string | null;
  createdAt: string;
}
