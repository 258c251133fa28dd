import { AI_PROVIDERS } from '@orvelle/config/ai-providers.ts';
import { config } from '@orvelle/config/app-config.ts';
import { isHttpUrl } from '@orvelle/utils/http-url.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readJson } from '../../read-request.ts';
import { Refusal } from '../../refusal.ts';
import type { ServiceEnv } from '../../request-context.ts';
import type { ProductTools } from '../../tools/product-tools.ts';
import { toolsOffered } from '../chat/chat-tools.ts';
import type { Keys } from './keys.ts';
import { type ModelAccess, NO_PROVIDER_KEY } from './model-access.ts';
import { PROVIDERS } from './providers.ts';
import { askVendor } from './short-texts.ts';
import { listVendorModels } from './vendor-catalogue.ts';
import { inAHurry, vendorSentence } from './vendor-wire.ts';

/** The address is shown again, so it may hold no secret: no password and no query. */
function isBareAddress(text: string) {
  if (!isHttpUrl(text)) return false;
  const { username, password } = new URL(text);
  return !username && !password && !/[?#]/.test(text);
}

const keyBody = z
  .strictObject({
    provider: z.enum(AI_PROVIDERS),
    // A character that no header can carry would make the request fail with an error that quotes the key.
    key: z
      .string()
      .trim()
      .regex(/^[ -~]{1,4096}$/, 'Not a key'),
    baseUrl: z
      .string()
      .trim()
      .max(2_000)
      .refine(isBareAddress, 'Not a plain http or https address')
      .optional(),
  })
  .refine(({ provider, baseUrl }) => baseUrl ?? PROVIDERS[provider].baseUrl, 'This needs a base URL.');

const testBody = z.strictObject({ model: z.string().max(300).optional() });

/** A model on this machine first reads all the tools. The host waits for two minutes. */
const TEST_PATIENCE_MS = 100_000;

export function keyRoutes(access: ModelAccess, keys: Keys, product: ProductTools) {
  return new Hono<ServiceEnv>()
    .get('/', (c) => {
      const { id } = c.var.reader;
      return c.json({ keys: keys.list(id), managedByOwner: access.payerOf(c.var) !== id });
    })
    .put('/', async (c) => {
      const { provider, key, baseUrl } = await readJson(c, keyBody);
      keys.save(c.var.reader.id, provider, key, baseUrl);
      return c.json({ success: true });
    })
    .delete('/:provider', (c) => {
      keys.remove(c.var.reader.id, c.req.param('provider'));
      return c.json({ success: true });
    })
    .post('/:provider/test', async (c) => {
      const wanted = (await readJson(c, testBody)).model;
      const vendor = keys.vendorOf(c.var.reader.id, c.req.param('provider'));
      if (!vendor) throw new Refusal(400, 'NO_PROVIDER_KEY', NO_PROVIDER_KEY);
      const model = wanted || config.ai.titles.byok[vendor.provider];
      if (!model) {
        // With a wrong key, no models are listed to pick from. So the key is tried here, and the person reads
        // what is wrong with it.
        await listVendorModels(vendor).catch((error) => {
          throw new Refusal(502, 'PROVIDER_FAILED', vendorSentence(vendor, error));
        });
        throw new Refusal(400, 'NO_MODEL', 'no_model');
      }
      // With the tools, since some models refuse just those.
      const request = {
        instructions: 'Answer with one word.',
        prompt: 'Say OK.',
        tools: toolsOffered(product),
      };
      await askVendor(inAHurry(vendor, TEST_PATIENCE_MS), model, request);
      return c.json({ ok: true, model });
    });
}
