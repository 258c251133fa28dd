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
  // Groq's: https://github.com/anomalyco/models.dev/pull/1276
  context_window: maybe(z.int().positive()),
  // These two are Mistral's: https://github.com/simonw/llm-mistral/issues/23
  max_context_length: maybe(z.int().positive()),
  capabilities: maybe(z.object({ vision: z.boolean() })),
  // The window with which llama-server was started. Its model may have been trained for more.
  meta: maybe(z.object({ n_ctx: z.int().positive() })),
  architecture: maybe(z.object({ input_modalities: z.array(z.string()).min(1) })),
});

/**
 * A llama-server with one model lists it a second time, and tells only there whether it takes pictures:
 * https://github.com/huggingface/pi-llama/pull/29
 */
const capableModel = z.object({ model: z.string(), capabilities: z.array(z.string()) });

const modelList = z.object({
  data: z.array(maybe(listedModel)),
  models: maybe(z.array(maybe(capableModel))),
});

/** Servers on this machine are mostly started with a small window, and many don't tell it. */
const LOCAL_CONTEXT_WINDOW = 32_768;

function entryOf(
  model: z.output<typeof listedModel>,
  capabilities: string[] | undefined,
  { isLocal }: Vendor,
) {
  const hasEyes = model.capabilities?.vision ?? capabilities?.includes('multimodal');
  const seen = hasEyes ? ['text', 'image'] : ['text'];
  const modalities = model.architecture?.input_modalities ?? (hasEyes === undefined ? undefined : seen);
  const declared = modalities?.map((kind) => (kind === 'file' ? 'pdf' : kind));
  return {
    id: model.id.replace(/^models\//, ''),
    label: model.display_name ?? model.name,
    contextWindow:
      model.meta?.n_ctx ??
      model.context_length ??
      model.max_input_tokens ??
      model.max_model_len ??
      model.max_context_length ??
      model.context_window ??
      (isLocal ? LOCAL_CONTEXT_WINDOW : undefined),
    // People mostly attach a statement as a screenshot. So pictures are allowed unless the vendor says
    // that the model takes none.
    inputModalities: declared ?? ['text', 'image'],
    images: declared?.includes('image'),
    documents: declared?.includes('pdf'),
  };
}

/**
 * What each model was listed to take, by its address. It is remembered here because a turn names only the
 * model, and a file that was sent to another one before would have each later turn refused.
 */
const listed = new Map<string, Pick<ReturnType<typeof entryOf>, 'images' | 'documents'>>();

const addressOf = ({ baseUrl }: Vendor, modelId: string) => `${baseUrl} ${modelId}`;

/** Whether the model was listed to take such files, or undefined if its vendor has not said. */
function isListedFor(vendor: Vendor, modelId: string, mediaType: string) {
  const { images, documents } = listed.get(addressOf(vendor, modelId)) ?? {};
  return mediaType.startsWith('image/') ? images : documents;
}

/**
 * Like the composer, this expects a model to take pictures unless it says no, and documents only if it says
 * yes.
 */
export const takesFile = (vendor: Vendor, modelId: string, mediaType: string) =>
  isListedFor(vendor, modelId, mediaType) ?? mediaType.startsWith('image/');

export const refusesFile = (vendor: Vendor, modelId: string, mediaType: string) =>
  isListedFor(vendor, modelId, mediaType) === false;

export async function listVendorModels(vendor: Vendor) {
  const { provider, baseUrl, key } = vendor;
  // Anthropic serves its list only with headers of its own, and in pages.
  const [query, headers] =
    provider === 'anthropic'
      ? ['?limit=1000', new Headers({ 'x-api-key': key, 'anthropic-version': '2023-06-01' })]
      : ['', new Headers({ authorization: `Bearer ${key}` })];
  const response = await vendorFetch(inAHurry(vendor))(`${baseUrl}/models${query}`, { headers });
  const { data, models = [] } = modelList.parse(await response.json());
  const entries = data.flatMap((model) => {
    if (!model) return [];
    const { capabilities } = models.find((each) => each?.model === model.id) ?? {};
    return entryOf(model, capabilities, vendor);
  });
  for (const entry of entries) listed.set(addressOf(vendor, entry.id), entry);
  return entries;
}
