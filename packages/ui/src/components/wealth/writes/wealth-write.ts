import type { ApiClient } from '@orvelle/app-core/api/api-routes.ts';
import type { ApiResponse } from '@orvelle/app-core/api/route-tree.ts';
import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { refusalKey, refusalMessage } from '../api.ts';
import { tDynamic } from '../i18n.ts';

export const SAVE_FAILED_KEY = 'wealth.holdings.save_failed';

const SERVER_FAULT = 500;

/** One change to the books, and the words for how it ends. `useWealthWrite` runs it. */
export interface WealthWrite<Answer = unknown> {
  send(api: ApiClient, idempotencyKey: string): Promise<ApiResponse<Answer>>;
  /** Tells the writes of one surface apart. Each kind has a key of its own. */
  kind?: string;
  /** Every press is another write, with a new key: an inline edit, a switch. */
  freshKey?: boolean;
  /** What a refusal shows: the service's sentence (unless given), the text of its code, or the fallback alone. */
  refusal?: 'sentence' | 'code' | 'fallback';
  /** What is said when the service says nothing that we can show. `SAVE_FAILED_KEY` unless given. */
  fallbackKey?: string;
  /** The toast once it has landed. */
  success?(t: Translator['t'], answer: Answer | null): string;
}

export type SendOutcome<Answer> =
  /** A success whose body cannot be read has landed all the same: its answer is null. */
  | { status: 'ok'; answer: Answer | null }
  | { status: 'refused'; message: string }
  /** No answer came, or only a server's fault: it may have landed or not. */
  | { status: 'failed'; message: string };

/** Never rejects. */
export async function sendWrite<Answer>(
  { send, refusal = 'sentence', fallbackKey = SAVE_FAILED_KEY }: WealthWrite<Answer>,
  { api, t, idempotencyKey }: { api: ApiClient; t: Translator['t']; idempotencyKey: string },
): Promise<SendOutcome<Answer>> {
  let response: ApiResponse<Answer>;
  try {
    response = await send(api, idempotencyKey);
  } catch {
    return { status: 'failed', message: tDynamic(t, fallbackKey) };
  }
  if (response.ok) return { status: 'ok', answer: await response.json().catch(() => null) };
  const message =
    refusal === 'sentence'
      ? await refusalMessage(response, t, fallbackKey)
      : tDynamic(t, refusal === 'code' ? await refusalKey(response, fallbackKey) : fallbackKey);
  return { status: response.status >= SERVER_FAULT ? 'failed' : 'refused', message };
}
