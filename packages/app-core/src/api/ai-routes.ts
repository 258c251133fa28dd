import type { DiscoveryEntry, ModelOption, ProviderOption } from '@orvelle/ai/model-option.ts';
import type { StreamedMessage } from '@orvelle/ai/streamed-message.ts';
import type { ModelKey } from '@orvelle/runner-protocol/model-key.ts';
import type { Outlines } from './outline.ts';

export interface ThreadRow {
  id: string;
  title?: string | null;
  /** Milliseconds since the epoch. */
  updatedAt: number;
  modelKey?: ModelKey | null;
}

/** What a write says about a thread. A member that is left out stays as it is stored. */
export interface ThreadMeta {
  title?: string;
  modelKey?: string;
  /** The title is only an excerpt of the first message, and a generated or typed one may replace it. */
  titleDerived?: true;
}

export interface ThreadNamingSeed {
  /** The title that the thread has until it is named. */
  title: string;
  userText: string;
  modelKey?: string;
}

export interface HostedCatalog {
  providers: readonly ProviderOption[];
  /** The service's own models. Those of a provider come from '/ai/providers/:provider/models'. */
  models: readonly ModelOption[];
  webTools?: boolean | null;
}

export interface StoredKeys {
  /** The keys that are stored. One is never read back: its last four characters are all there is to show. */
  keys: { provider: string; last4: string; baseUrl?: string | null }[];
  /** True where the active workspace runs on the keys of its owner, which the reader can't change. */
  managedByOwner: boolean;
}

type InProject = { projectId?: string };
type Titled = { title?: string | null };

/** What the chat asks of the service. Only a turn has no route here: it is streamed from POST /ai/chat. */
export interface AiRoutes {
  '/ai/keys': {
    get: { answer: StoredKeys };
    put: { json: { provider: string; key: string; baseUrl?: string }; answer: unknown };
  };
  '/ai/keys/:provider': { delete: { answer: unknown } };
  /** Whatever the status, the body says how the test went. */
  '/ai/keys/:provider/test': {
    post: { json: { model?: string }; answer: { ok: boolean; model?: string; error?: string } };
  };
  '/ai/models': { get: { answer: HostedCatalog } };
  '/ai/providers/:provider/models': { get: { answer: { models: DiscoveryEntry[] } } };
  '/ai/summarize': { post: { json: { transcript: string; model?: string }; answer: { summary?: unknown } } };
  '/ai/threads': { get: { query: InProject; answer: { threads?: ThreadRow[] | null } } };
  '/ai/threads/:id': {
    get: { answer: ThreadRow & { messages?: StreamedMessage[]; isAnswering?: boolean } };
    patch: { json: ThreadMeta; answer: Titled };
    /** The id of a thread that is replaced leads to the one that takes its place. */
    delete: { query: { replacedBy?: string }; answer: unknown };
  };
  /** Messages are kept by their position, so the same transcript may be sent again. */
  '/ai/threads/:id/messages': {
    post: {
      json: ThreadMeta & InProject & { messages: StreamedMessage[]; replaces?: string };
      answer: Titled;
    };
  };
  '/ai/threads/:id/title': { post: { json: ThreadNamingSeed & InProject; answer: Titled } };
}

const DISCOVERED = { id: 'string', 'inputModalities?': ['string'], 'effortLevels?': ['string'] } as const;
const THREAD = { id: 'string', 'title?': 'string', updatedAt: 'number', 'modelKey?': 'string' } as const;

export const aiAnswers = {
  '/ai/keys': {
    keys: [{ provider: 'string', last4: 'string', 'baseUrl?': 'string' }],
    managedByOwner: 'boolean',
  },
  'POST /ai/keys/:provider/test': { ok: 'any', 'error?': 'string' },
  '/ai/models': {
    providers: [{ id: 'string', name: 'string', kind: 'string', connected: 'boolean' }],
    models: [{ key: 'string', provider: 'string', modelId: 'string' }],
  },
  '/ai/providers/:provider/models': { models: [DISCOVERED] },
  '/ai/threads': { 'threads?': [THREAD] },
  '/ai/threads/:id': {
    ...THREAD,
    'messages?': [{ id: 'string', role: 'string', parts: [{ type: 'string' }] }],
    'isAnswering?': 'boolean',
  },
} satisfies Outlines<AiRoutes>;
