import { AI_PROVIDERS } from '@orvelle/config/ai-providers.ts';
import { config } from '@orvelle/config/app-config.ts';
import { HOUSE_PROVIDER_ID, makeModelKey } from '@orvelle/runner-protocol/model-key.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readJson } from '../../read-request.ts';
import { Refusal } from '../../refusal.ts';
import type { ServiceEnv } from '../../request-context.ts';
import type { Keys } from './keys.ts';
import { HOUSE_MODEL_IDS, type ModelAccess, NO_PROVIDER_KEY } from './model-access.ts';
import { PROVIDERS } from './providers.ts';
import type { ShortTexts } from './short-texts.ts';
import { listVendorModels } from './vendor-catalogue.ts';
import { vendorSentence } from './vendor-wire.ts';

const summarizeBody = z.strictObject({ transcript: z.string().trim().min(1), model: z.string().optional() });

const HOUSE_PROVIDER = {
  id: HOUSE_PROVIDER_ID,
  name: config.siteName,
  kind: 'builtin',
  connected: true,
  effortSupported: false,
};

/**
 * The house model says that it takes pictures and PDFs, so that the composer works as with any model. It then
 * answers that it can't read them.
 */
const houseModel = (modelId: string) => ({
  key: makeModelKey(HOUSE_PROVIDER_ID, modelId),
  provider: HOUSE_PROVIDER_ID,
  modelId,
  label: 'Built-in rules',
  metered: true,
  recommended: modelId === config.ai.defaults.model || undefined,
  contextWindow: 200_000,
  images: true,
  documents: true,
  inputModalities: ['text', 'image', 'pdf'],
});

export function modelRoutes(access: ModelAccess, keys: Keys, shortTexts: ShortTexts) {
  return new Hono<ServiceEnv>()
    .get('/models', (c) => {
      const connected = keys.list(access.payerOf(c.var)).map(({ provider }) => provider);
      const vendors = AI_PROVIDERS.map((id) => ({
        id,
        name: PROVIDERS[id].name,
        kind: PROVIDERS[id].baseUrl ? 'api' : 'local',
        connected: connected.includes(id),
        effortSupported: true,
        canDisableReasoning: true,
      }));
      const models = HOUSE_MODEL_IDS.map(houseModel);
      return c.json({ providers: [HOUSE_PROVIDER, ...vendors], models, webTools: false });
    })
    .get('/providers/:provider/models', async (c) => {
      const provider = c.req.param('provider');
      const payers = keys.vendorOf(access.payerOf(c.var), provider);
      if (payers) access.demandAssistant(c.var);
      // A person can also test a key of their own while in somebody else's workspace.
      const vendor = payers ?? keys.vendorOf(c.var.reader.id, provider);
      if (!vendor) throw new Refusal(400, 'NO_PROVIDER_KEY', NO_PROVIDER_KEY);
      const models = await listVendorModels(vendor).catch((error) => {
        throw new Refusal(502, 'PROVIDER_FAILED', vendorSentence(vendor, error));
      });
      return c.json({ models });
    })
    .post('/summarize', async (c) => {
      const { transcript, model } = await readJson(c, summarizeBody);
      return c.json({ summary: await shortTexts.summary(c.var, { text: transcript, modelKey: model }) });
    });
}
