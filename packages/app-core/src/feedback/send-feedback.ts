import { FEEDBACK_ERRORS, FEEDBACK_KINDS, type FeedbackKind } from '@orvelle/config/feedback.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import type { ApiClient } from '../api/api-routes.ts';

export interface FeedbackDraft {
  kind: FeedbackKind;
  title: string;
  details: string;
  where: string;
}

export type FeedbackOutcome = 'sent' | 'rate_limited' | 'blocked' | 'failed';

const KINDS: ReadonlySet<string> = new Set(FEEDBACK_KINDS);

export const isFeedbackKind = (value: string): value is FeedbackKind => KINDS.has(value);

/** Never rejects. */
export async function sendFeedback(
  client: ApiClient,
  { where, ...draft }: FeedbackDraft,
): Promise<FeedbackOutcome> {
  const place = where.trim();
  try {
    const response = await client.feedback.$post({ json: { ...draft, ...(place && { where: place }) } });
    if (response.ok) return 'sent';
    if (response.status === 429) return 'rate_limited';
    const refusal = response.status === 403 ? await response.json() : null;
    return isRecord(refusal) && refusal.error === FEEDBACK_ERRORS.blocked ? 'blocked' : 'failed';
  } catch {
    return 'failed';
  }
}
