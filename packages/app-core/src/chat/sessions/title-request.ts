// How a coding CLI is asked to name a conversation or a terminal, on the person's own subscription.
import { aiPrompts } from '@orvelle/config/ai-prompts.ts';
import { config } from '@orvelle/config/app-config.ts';
import type { TitleRequest } from '@orvelle/runner-protocol/local-api.ts';

const MAX_TITLE_TRANSCRIPT_CHARS = 4000;

/** A reply longer than this is no title, but for instance an answer to the conversation. */
const MAX_REPLY_CHARS = 120;
const FENCE = '"""';

/** Null for a CLI that gives no titles. `chatModel` is the one that the conversation itself runs on. */
export function titleRequestFor(cli: string, transcript: string, chatModel?: string): TitleRequest | null {
  const entry = config.ai.titles.cli[cli];
  if (!entry) return null;
  const modelId = entry.model ?? chatModel;
  // The last line keeps a model from answering the conversation instead of naming it.
  const framed = [
    'Conversation to name:',
    FENCE,
    transcript.slice(0, MAX_TITLE_TRANSCRIPT_CHARS),
    FENCE,
    'Reply with the title only.',
  ];
  return {
    cli,
    ...(modelId && { modelId }),
    ...(entry.effort && { effort: entry.effort }),
    prompt: `${aiPrompts.chatTitle}\n\n${framed.join('\n')}`,
  };
}

function undecorated(text: string): string {
  const bare = text
    .replace(/^(chat\s+)?title\s*[:-]\s*/i, '')
    .replace(/^#{1,6}\s+/, '')
    .replace(/^(\*\*|__|[*_`])(.+)\1$/, '$2')
    .replace(/^["'“”‘’]+|["'“”‘’]+$/g, '')
    .trim();
  return bare === text ? text : undecorated(bare);
}

/** Null for a reply that can't serve as a title. */
export function normalizeChatTitle(reply: string): string | null {
  const title = undecorated(reply.replace(/\s+/g, ' ').trim())
    .replace(/[.,;:!?]+$/, '')
    .trim();
  if (title === '' || title.length > MAX_REPLY_CHARS) return null;
  return title.replace(/^./u, (first) => first.toLocaleUpperCase());
}

export interface TitleSource {
  title(request: TitleRequest): Promise<{ text: string | null }>;
}

export async function runNaming(client: TitleSource, request: TitleRequest): Promise<string | null> {
  const { text } = await client.title(request);
  return text === null ? null : normalizeChatTitle(text);
}
