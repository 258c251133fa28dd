import type { LocalChatFrame, QuestionReply } from '@orvelle/runner-protocol/local-api.ts';
import { z } from 'zod';
import type { CatalogOf } from '../clis/catalog.ts';
import type { Runs } from '../runs/runs.ts';
import { askForTitle } from '../runs/title.ts';
import type { ReadConfig } from '../staged-config.ts';
import { chatRequestSchema } from './chat-request.ts';
import { cliId, optionValue, requireConfig } from './fields.ts';
import { LARGE_BODY_BYTES, Refusal, type Routes } from './router.ts';

const answer = z.object({ question: z.string(), answer: z.union([z.string(), z.array(z.string())]) });
const replyBody: z.ZodType<QuestionReply & { requestId: string }> = z.discriminatedUnion('decision', [
  z.object({ requestId: z.string(), decision: z.literal('answer'), answers: z.array(answer) }),
  z.object({ requestId: z.string(), decision: z.literal('skip') }),
]);
const titleBody = z.object({
  cli: cliId,
  modelId: optionValue.optional(),
  effort: optionValue.optional(),
  prompt: z.string().min(1),
});

export const runRoutes = (
  dataRoot: string,
  readConfig: ReadConfig,
  runs: Runs,
  catalogOf: CatalogOf,
): Routes => ({
  async 'POST /v1/chat'({ body, closed, stream }) {
    const request = await body(chatRequestSchema, LARGE_BODY_BYTES);
    const config = requireConfig(readConfig);
    const holder = await runs.run(request, config, { closed, open: stream<LocalChatFrame> });
    if (holder)
      throw new Refusal(409, 'This conversation is still working on an earlier message', { runId: holder });
  },

  'POST /v1/runs/:id/cancel': ({ id }) => runs.cancel(id),

  async 'POST /v1/runs/:id/question'({ id, body }) {
    const { requestId, ...reply } = await body(replyBody);
    runs.reply(id, requestId, reply);
  },

  'POST /v1/title': async ({ body, closed }) => ({
    text: await askForTitle(dataRoot, catalogOf, requireConfig(readConfig), await body(titleBody), closed),
  }),
});
