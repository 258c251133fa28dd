/** "cancelled": a new message was sent past the card. */
export type ToolApprovalDecision = 'approved' | 'denied' | 'cancelled';

export const APPROVAL_PROBLEMS = ['unreadable', 'too_large', 'duplicate_target', 'refused'] as const;

export interface ToolApprovalPreviewItem {
  label: string;
  target?: { id: string; label: string };
  /** Null when the value it replaces could not be read; absent when there is none. */
  before?: string | null;
  after?: string;
}

/** What a held change would do, as the server read it. */
export interface ToolApprovalPreview {
  /** The exact input that will run. */
  input: string;
  /** An approval sends it back, so that the server runs only what the person saw. */
  digest: string;
  items: ToolApprovalPreviewItem[];
  /** A preview with a problem can never be approved. */
  problem?: (typeof APPROVAL_PROBLEMS)[number];
}
