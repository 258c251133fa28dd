import { SUSPENDED_QUESTION_TYPE } from '@orvelle/ai/suspended-question.ts';
import { z } from 'zod';
import { Refusal } from '../../refusal.ts';
import type { ProductTools } from '../../tools/product-tools.ts';
import type { Caller } from '../../tools/tool.ts';
import { type Card, type Closing, cardWith, closedUnanswered } from './cards.ts';
import type { WaitingCall } from './waiting-calls.ts';

const address = z.strictObject({ runId: z.string(), toolCallId: z.string().optional() });

export const resumeSchema = z.union([
  address.extend({ toolCallId: z.string(), approved: z.boolean(), digest: z.string().optional() }),
  address.extend({ answer: z.union([z.string(), z.array(z.string())]) }),
  address.extend({ skip: z.literal(true) }),
]);

export type Resume = z.output<typeof resumeSchema>;

export const noLongerWaiting = () =>
  new Refusal(404, 'NOT_WAITING', 'This was already answered, or passed over.');

export const isCardFor = (resume: Resume, { type, data }: Card) =>
  data.runId === resume.runId &&
  data.toolCallId === (resume.toolCallId ?? data.toolCallId) &&
  (type === SUSPENDED_QUESTION_TYPE) !== 'approved' in resume;

/**
 * Carries out the answer to a card. An approved write runs here, not in the SDK's loop: nothing comes between
 * the check of the digest and the write, and the status of the request can tell the card what happened.
 */
export function carryOut(
  resume: Resume,
  card: Card,
  call: WaitingCall,
  tools: ProductTools,
  caller: Caller,
): Closing {
  const { toolCallId, toolName, input, digest, today } = call;
  // The client may have written the card. Only the stored call says whether it is a question or an approval.
  if ('approved' in resume !== (digest !== null)) throw noLongerWaiting();
  if ('skip' in resume) return closedUnanswered(card);
  if ('answer' in resume) {
    const output = { content: [resume.answer].flat().join(', '), isError: false };
    return {
      card: cardWith(card, { resumed: true }),
      result: { type: 'tool-output-available', toolCallId, output },
    };
  }
  if (!resume.approved)
    return {
      card: cardWith(card, { decision: 'denied' }),
      result: { type: 'tool-output-denied', toolCallId },
    };

  const asked = { ...caller, today };
  const { preview } = tools.review(asked, toolName, input);
  if (preview.problem || resume.digest !== digest || preview.digest !== digest)
    throw new Refusal(409, 'APPROVAL_CHANGED', 'This has changed since it was shown, so nothing was saved.');
  return {
    card: cardWith(card, { decision: 'approved' }),
    result: { type: 'tool-output-available', toolCallId, output: tools.run(asked, toolName, input) },
  };
}
