import { withoutThoughts } from '@orvelle/ai/lone-thoughts.ts';
import { aiPrompts } from '@orvelle/config/ai-prompts.ts';
import { config } from '@orvelle/config/app-config.ts';
import { FOREIGN_TEXT_RULE } from '@orvelle/config/foreign-text.ts';
import { clip, oneLine } from '@orvelle/runner-protocol/continuation.ts';
import { generateText, type ToolSet } from 'ai';
import { Refusal } from '../../refusal.ts';
import type { Metering } from '../metering.ts';
import { summaryByRule, titleByRule } from '../rules/first-words.ts';
import type { Asker } from '../threads/threads.ts';
import type { ChosenModel, ModelAccess } from './model-access.ts';
import { vendorModel } from './vendor-model.ts';
import { inAHurry, type Vendor, vendorSentence } from './vendor-wire.ts';

const MAX_TITLE_SEED = 2_000;
const MAX_GENERATED_TITLE = 80;

interface Ask {
  text: string;
  modelKey?: string;
  threadId?: string;
  signal?: AbortSignal;
}

/** Asks a vendor's model one question. No tool runs. A failure becomes a refusal that says what went wrong. */
export async function askVendor(
  vendor: Vendor,
  modelId: string,
  request: { instructions: string; prompt: string; tools?: ToolSet; abortSignal?: AbortSignal },
) {
  try {
    const { text } = await generateText({
      ...request,
      instructions: `${request.instructions} ${FOREIGN_TEXT_RULE}`,
      model: vendorModel(vendor, modelId),
      maxRetries: 0,
    });
    return withoutThoughts(text).trim();
  } catch (error) {
    throw new Refusal(502, 'PROVIDER_FAILED', vendorSentence(vendor, error));
  }
}

/** Models put quotes, markup and full stops around a title, however they are asked. */
const tidyTitle = (answer: string) =>
  clip(oneLine(answer.split('\n')[0] ?? '').replace(/^[\s"“*#`]+|[\s"”*`.]+$/g, ''), MAX_GENERATED_TITLE);

export type ShortTexts = ReturnType<typeof createShortTexts>;

/**
 * Makes titles and summaries. With a vendor's key a model writes them. The built-in rules
 * only take the first words.
 */
export function createShortTexts(access: ModelAccess, reserve: Metering) {
  function charge(
    asker: Asker,
    { payerId, modelId }: ChosenModel,
    feature: 'ai.title' | 'ai.summarize',
    ask: Ask,
  ) {
    const workspaceId = asker.workspace.id;
    const meter = reserve({ payerId, modelId, feature, workspaceId, threadId: ask.threadId, maxSteps: 1 });
    meter.release();
    meter.chargeStep();
  }

  return {
    async title(asker: Asker, ask: Ask) {
      const chosen = access.choose(asker, ask.modelKey);
      const { vendor, modelId } = chosen;
      const text = clip(ask.text, MAX_TITLE_SEED);
      if (!vendor) {
        charge(asker, chosen, 'ai.title', ask);
        return titleByRule(text);
      }
      const titleModel = config.ai.titles.byok[vendor.provider] ?? modelId;
      const request = { instructions: aiPrompts.chatTitle, prompt: `User: ${text}`, abortSignal: ask.signal };
      return tidyTitle(await askVendor(inAHurry(vendor), titleModel, request));
    },
    async summary(asker: Asker, ask: Ask) {
      const chosen = access.choose(asker, ask.modelKey);
      if (!chosen.vendor) {
        charge(asker, chosen, 'ai.summarize', ask);
        return summaryByRule(ask.text);
      }
      const request = { instructions: aiPrompts.compactionSummary, prompt: ask.text };
      const summary = await askVendor(chosen.vendor, chosen.modelId, request);
      if (!summary) throw new Refusal(502, 'PROVIDER_FAILED', 'The model gave no summary.');
      return summary;
    },
  };
}
