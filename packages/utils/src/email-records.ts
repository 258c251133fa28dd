/** What can become of a mail, in the order in which it happens. */
export const EMAIL_LOG_STATUSES = [
  'queued',
  'sent',
  'delivered',
  'bounced',
  'complained',
  'failed',
  'skipped',
] as const;
export type EmailLogStatus = (typeof EMAIL_LOG_STATUSES)[number];

/** The templates that have a name in the text catalogue. */
export const KNOWN_TEMPLATES = [
  'welcome',
  'announcement',
  'getting-started-check-in',
  'feedback-request',
  'we-miss-you',
  'password-reset',
  'email-verification',
  'magic-link',
  'organization-invitation',
  'change-email-verification',
  'waitlist-confirmation',
  'contact-form',
  'delete-account-verification',
  'wealth-update-digest',
  'wealth-bank-notice',
  'wealth-social-report',
  'billing-notice',
  'custom',
] as const;

/** All figures but `sent` mean something only while tracking is "on". Rates are fractions. */
export interface EmailDeliverability {
  sent: number;
  delivered: number;
  bounced: number;
  complained: number;
  bounceRate: number;
  complaintRate: number;
  tracking: {
    /** "on", "unsupported", or anything else where the set-up is incomplete. */
    status: string;
    provider: string;
    eventsReceived: boolean;
    /** The environment variables that are still unset. */
    missing: string[];
  };
}

/** What was sent of one template on one UTC day, and what came of it. */
export interface EmailSeriesPoint {
  date: string;
  template: string;
  /**
   * Whether opens and clicks are counted. They are in marketing mail only: transactional mail carries no
   * pixel.
   */
  tracked: boolean;
  sent: number;
  delivered: number;
  /** Every open, repeats included. */
  views: number;
  uniqueOpens: number;
  uniqueClicks: number;
}

export interface EmailAnalytics {
  series: EmailSeriesPoint[];
}

export interface EmailLogRow {
  id: string;
  sentAt: string;
  user?: { name: string; email: string } | null;
  template: string;
  subject: string;
  status: EmailLogStatus;
  error?: string | null;
}

export interface EmailLogPage {
  items: EmailLogRow[];
  nextCursor?: string | null;
}

export interface EmailSuppression {
  email: string;
  reason: 'bounce' | 'complaint';
  source: 'webhook' | 'ses_sync';
  createdAt: string;
}
