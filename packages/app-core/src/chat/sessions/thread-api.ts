import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import { withThoughtsApart } from '@orvelle/ai/lone-thoughts.ts';
import type { StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import { isText, memberOf, type StreamedMessage } from '@orvelle/ai/streamed-message.ts';
import type { ThreadMeta, ThreadNamingSeed, ThreadRow } from '../../api/ai-routes.ts';
import type { ApiClient } from '../../api/api-routes.ts';
import { readRefusal } from '../../api/read-answer.ts';
import type { ApiResponse } from '../../api/route-tree.ts';
import { toChatViewMessage } from '../messages/to-chat-view-message.ts';
import { chatViewToUiMessage } from '../messages/to-streamed-message.ts';
import type { TitleOutcome } from './chat-session-store.ts';

/** The service's threads. Every call rejects when it is refused. */
export interface ThreadApi {
  list(): Promise<StoredChatSession[]>;
  read(id: string): Promise<StoredChatSession | null>;
  rename(id: string, title: string): Promise<void>;
  remove(id: string, replacedBy?: string): Promise<void>;
  patchMeta(id: string, meta: ThreadMeta): Promise<TitleOutcome>;
  append(
    id: string,
    messages: readonly ChatViewMessage[],
    meta: ThreadMeta,
    options?: { replaces?: string },
  ): Promise<TitleOutcome>;
  beginNaming?(id: string, seed: ThreadNamingSeed): Promise<TitleOutcome>;
}

const NOT_FOUND = 404;

let projectScope: string | null = null;

/** The project whose threads are listed, and in which new ones are made. */
export function setThreadListProjectScope(projectId: string | null) {
  projectScope = projectId;
}

const scopeFields = () => (projectScope ? { projectId: projectScope } : {});

async function accepted<Answer>(response: ApiResponse<Answer>, what: string) {
  if (!response.ok) throw await readRefusal(response, `The request to ${what}`);
  return response;
}

/** A write that is answered with a plain "OK" was made, and gives no title. */
async function titleOf(response: ApiResponse, what: string): Promise<TitleOutcome> {
  const body = await (await accepted(response, what)).json().catch(() => null);
  const title = memberOf(body, 'title');
  return { title: isText(title) ? title : null };
}

/** The service may store an answer as the model has written it. */
const toView = (message: StreamedMessage) =>
  toChatViewMessage(message.role === 'user' ? message : withThoughtsApart(message));

const sessionOf = ({ id, title, updatedAt, modelKey }: ThreadRow, messages: ChatViewMessage[] = []) => ({
  id,
  title: title ?? '',
  updatedAt,
  modelKey: modelKey ?? null,
  messages,
});

export function createRpcThreadApi(client: ApiClient): ThreadApi {
  const thread = client.ai.threads[':id'];
  return {
    async list() {
      const response = await client.ai.threads.$get({ query: scopeFields() });
      const { threads } = await (await accepted(response, 'list threads')).json();
      return threads?.map((row) => sessionOf(row)) ?? [];
    },
    async read(id) {
      const response = await thread.$get({ param: { id } });
      if (response.status === NOT_FOUND) return null;
      const { messages, isAnswering, ...row } = await (await accepted(response, `read thread ${id}`)).json();
      return messages ? { ...sessionOf(row, messages.map(toView)), isAnswering } : null;
    },
    async rename(id, title) {
      await accepted(await thread.$patch({ param: { id }, json: { title } }), `rename thread ${id}`);
    },
    async remove(id, replacedBy) {
      await accepted(await thread.$delete({ param: { id }, query: { replacedBy } }), `delete thread ${id}`);
    },
    patchMeta: async (id, json) =>
      titleOf(await thread.$patch({ param: { id }, json }), `update thread ${id}`),
    async append(id, messages, meta, options) {
      const json = { messages: messages.map(chatViewToUiMessage), ...meta, ...options, ...scopeFields() };
      return titleOf(await thread.messages.$post({ param: { id }, json }), `append to thread ${id}`);
    },
    async beginNaming(id, seed) {
      const json = { ...seed, ...scopeFields() };
      return titleOf(await thread.title.$post({ param: { id }, json }), `name thread ${id}`);
    },
  };
}
