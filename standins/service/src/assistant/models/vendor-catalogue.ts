import { z } from 'zod';
import { inAHurry, type Vendor, vendorFetch } from './vendor-wire.ts';

const maybe = <Schema extends z.ZodType>(schema: Schema) => schema.optional().catch(undefined);

/** Beyond the id, every vendor says something else, and most say nothing. */
const listedModel = z.object({
  id: z.string().min(1),
  name: maybe(z.string()),
  display_name: maybe(z.string()),
  context_length: maybe(z.int().positive()),
  max_input_tokens: maybe(z.int().positive()),
  max_model_len: maybe(z.int().positive()),
  architecture: maybe(z.object({ input_modalities: z.array(z.string()).min(1) })),
});

function entryOf(model: z.output<typeof listedModel>) {
  const declared = model.architecture?.input_modalities.map((kind) => (kind === 'file' ? 'pdf' : kind));
  return {
    id: model.id.replace(/^models\//, ''),
    label: model.display_name ?? model.name,
    contextWindow: model.context_length ?? model.max_input_tokens ?? model.max_model_len,
    // A statement is mostly a screenshot: without a word against it, pictures may be attached.
    inputModalities: declared ?? ['text', 'image'],
    images: declared?.includes('image'),
    documents: declared?.includes('pdf'),
  };
}

export async function listVendorModels(vendor: Vendor) {
  const { provider, baseUrl, key } = vendor;
  // This one vendor serves its list only in its own dialect, and in pages.
  const [query, headers] =
    provider === 'anthropic'
      ? ['?limit=1000', new Headers({ 'x-api-key': key, 'anthropic-version': '2023-06-01' })]
      : ['', new Headers({ authorization: `Bearer ${key}` })];
  const response = await vendorFetch(inAHurry(vendor))(`${baseUrl}/models${query}`, { headers });
  const { data } = z.object({ data: z.array(maybe(listedModel)) }).parse(await response.json());
  return data.flatMap((model) => (model ? entryOf(model) : []));
}
