import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { hasMessage } from '@orvelle/i18n/lib/has-message.ts';
import { isObjectLike } from '@orvelle/utils/helpers/records.ts';
import { useWealthHost } from './host.tsx';
import { tDynamic } from './i18n.ts';

export const useWealthApi = () => useWealthHost().api;

/** The service's own sentence, else the text of the refusal's code, else that of `fallbackKey`. */
export async function refusalMessage(response: Response, t: Translator['t'], fallbackKey: string) {
  return (await refusalField(response, 'message')) ?? tDynamic(t, await refusalKey(response, fallbackKey));
}

/** The refusal's code, as it was sent. To show it, take `refusalKey`. */
export const serverErrorMessage = (response: Response) => refusalField(response, 'error');

/** The refusal's code if we have a text for it. A newer service knows codes that would be printed raw. */
export async function refusalKey(response: Response, fallbackKey: string) {
  const code = await serverErrorMessage(response);
  return code !== null && hasMessage(code) ? code : fallbackKey;
}

/** Reads a copy, so the body stays the caller's. */
async function refusalField(response: Response, field: 'error' | 'message'): Promise<string | null> {
  try {
    const body: unknown = await response.clone().json();
    const text = isObjectLike(body) ? body[field] : null;
    return typeof text === 'string' && text.trim() !== '' ? text : null;
  } catch {
    return null;
  }
}
