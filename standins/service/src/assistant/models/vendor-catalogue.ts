import { z } from 'zod';
import { inAHurry, type Vendor, vendorFetch } from './vendor-wire.ts';

const maybe = <Schema extends z.ZodType>(schema: Schema) => schema.optional().catch(undefined);

/** Every vendor lists an id. Of the other fields each has some of its own, and most have none. */
const listedModel = z.object({
  id: z.string().min(1),
  name: maybe(z.string()),
  display_name: maybe(z.string()),
  context_length: maybe(z.int().positive()),
  max_input_tokens: maybe(z.int().positive()),
  max_model_len: maybe(z.int().positive()),
  // The window with which llama-server was started. Its model may have been trained for more.
  meta: maybe(z.object({ n_ctx: z.int().positive() })),
  architecture: maybe(z.object({ input_modalities: z.array(z.string()).min(1) })),
});

/** Servers on this machine are mostly started with a small window, and many don't tell it. */
const LOCAL_CONTEXT_WINDOW = 32_768;

function entryOf(model: z.output<typeof listedModel>, { isLocal }: Vendor) {
  const declared = model.architecture?.input_modalities.map((kind) => (kind === 'file' ? 'pdf' : kind));
  return {
    id: model.id.replace(/^models\//, ''),
    label: model.display_name ?? model.name,
    contextWindow:
      model.meta?.n_ctx ??
      model.context_length ??
      model.max_input_tokens ??
      model.max_model_len ??
      (isLocal ? LOCAL_CONTEXT_WINDOW : undefined),
    // People mostly attach a statement as a screenshot. So pictures are allowed unless the vendor says
    // that the model takes none.
    inputModalities: declared ?? ['text', 'image'],
    images: declared?.includes('image'),
    documents: declared?.includes('pdf'),
  };
}

/**
 * The models that were listed as taking no pictures, by their address. They are remembered here because a turn names only
 * the model, and a picture that was sent before would have each later turn refused.
 */
const blindModels = new Set<string>();

const addressOf = ({ baseUrl }: Vendor, modelId: string) => `${baseUrl} ${modelId}`;

export const isKnownBlind = (vendor: Vendor, modelId: string) => blindModels.has(addressOf(vendor, modelId));

export async function listVendorModels(vendor: Vendor) {
  const { provider, baseUrl, key } = vendor;
  // Anthropic serves its list only with headers of its own, and in pages.
  const [query, headers] =
    provider === 'anthropic'
      ? ['?limit=1000', new Headers({ 'x-api-key': key, 'anthropic-version': '2023-06-01' })]
      : ['', new Headers({ authorization: `Bearer ${key}` })];
  const response = await vendorFetch(inAHurry(vendor))(`${baseUrl}/models${query}`, { headers });
  const { data } = z.object({ data: z.array(maybe(listedModel)) }).parse(await response.json());
  const models = data.flatMap((model) => (model ? entryOf(model, vendor) : []));
  for (const { id, images } of models)
    if (images === false) blindModels.add(addressOf(vendor, id));
    else blindModels.delete(addressOf(vendor, id));
  return models;
}
