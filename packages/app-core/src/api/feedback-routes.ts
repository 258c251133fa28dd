import type { FeedbackKind } from '@orvelle/config/feedback.ts';

export interface FeedbackRoutes {
  '/feedback': { post: { json: { kind: FeedbackKind; title: string; details: string; where?: string } } };
}
