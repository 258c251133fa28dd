// The conversations of the local lane. They live in the runtime's store, to which the runtime writes too.

import { deriveTitle, deriveTitleFromText } from '@orvelle/ai/chat-title.ts';
import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import type { StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import { config } from '@orvelle/config/app-config.ts';
import { type ModelKey, parseDesktopRunnerKey } from '@orvelle/runner-protocol/model-key.ts';
import { oneAtATime } from '@orvelle/utils/helpers/one-at-a-time.ts';
import { forgetPictures, withThumbnails } from '../attachments/stored-pictures.ts';
import { LocalDriveRequestError } from '../errors/local-drive-errors.ts';
import { mergeStoredTranscript } from '../lanes/merge-stored-transcript.ts';
import type { ChatSessionStore } from './chat-session-store.ts';
import { runNaming, type TitleSource, titleRequestFor } from './title-request.ts';

export interface DriveChats extends TitleSource {
  listChats(namespace: string): Promise<StoredChatSession[]>;
  readChat(namespace: string, id: string): Promise<StoredChatSession | null>;
  /** Refused with a 412 if `replaces` is given and no longer the `updatedAt` of the stored chat. */
  saveChat(namespace: string, session: StoredChatSession, replaces?: number | null): Promise<void>;
  deleteChat(namespace: string, id: string): Promise<void>;
  renameChat(namespace: string, id: string, title: string): Promise<void>;
}

/** To ask for a title costs the person a turn of their CLI. If none comes, there is no second try. */
const MAX_LOCAL_NAMING_ATTEMPTS = 1;

/** Whether this is only the record in which the runtime keeps a CLI's session until a turn is stored. */
const isPlaceholderShell = ({ title, messages }: StoredChatSession) => title === '' && messages.length === 0;

const firstExchangeText = (messages: readonly ChatViewMessage[]) =>
  (['user', 'assistant'] as const)
    .flatMap((role) => {
      const parts = messages.find((message) => message.role === role)?.parts ?? [];
      const text = parts.flatMap((part) => (part.kind === 'text' ? part.text : [])).join(' ');
      return text.trim() ? `${role}: ${text.trim()}` : [];
    })
    .join('\n\n');

const keyOf = (namespace: string, id: string) => `${namespace}:${id}`;

/** `ensureRuntime` resolves with whether the runtime can be reached. */
export function createDriveChatStore(
  client: DriveChats,
  ensureRuntime: () => Promise<boolean>,
): ChatSessionStore {
  const namingAttempts = new Map<string, number>();
  /** The titles that were asked for while a first turn was running. */
  const pendingNames = new Map<string, Promise<string | null>>();

  /** A call that fails is made once more when the runtime is up, since the chat may be there before it. */
  const withRuntime = <T>(call: () => Promise<T>) =>
    call().catch(async (error) => {
      if (await ensureRuntime().catch(() => false)) return call();
      throw error;
    });

  const read = (namespace: string, id: string) => withRuntime(() => client.readChat(namespace, id));

  /** Makes writes wait for each other. A rename between another write's read and its save would be lost. */
  const inTurn = oneAtATime();

  const saveChat = async (namespace: string, session: StoredChatSession, replaces?: number | null) =>
    client.saveChat(namespace, { ...session, messages: await withThumbnails(session.messages) }, replaces);

  /** Starts again if the runtime has stored a turn between the read and the save. */
  async function merge(namespace: string, session: StoredChatSession): Promise<StoredChatSession> {
    const stored = await read(namespace, session.id);
    const title = stored?.title || session.title;
    const merged = {
      ...session,
      title,
      messages: mergeStoredTranscript(stored?.messages, session.messages),
    };
    try {
      await saveChat(namespace, merged, stored?.updatedAt ?? null);
      return merged;
    } catch (error) {
      if (error instanceof LocalDriveRequestError && error.status === 412) return merge(namespace, session);
      throw error;
    }
  }

  const writeMerged = (...write: Parameters<typeof merge>) => inTurn(() => merge(...write));

  /** Asks the CLI for a title. Null if it is not to be asked. The promise never rejects. */
  function askForName(key: string, modelKey: ModelKey | null, transcript: string) {
    const runner = parseDesktopRunnerKey(modelKey ?? '');
    const request = runner && transcript && titleRequestFor(runner.connectionId, transcript, runner.modelId);
    const attempts = namingAttempts.get(key) ?? 0;
    if (config.ai.enabled !== true || !request || attempts >= MAX_LOCAL_NAMING_ATTEMPTS) return null;
    namingAttempts.set(key, attempts + 1);
    // There is no second try, so this waits for a runtime that is still starting.
    return ensureRuntime()
      .then(() => runNaming(client, request))
      .catch(() => null);
  }

  /**
   * Takes over a title that came while the first turn was running, unless the person has typed one. If it
   * can't be stored yet, the settled turn brings it along.
   */
  const adoptEagerName = (namespace: string, id: string, derived: string, title: string) =>
    inTurn(async () => {
      const stored = await client.readChat(namespace, id);
      if (!stored) return title;
      if (stored.title !== derived) return null;
      await client.renameChat(namespace, id, title);
      namingAttempts.delete(keyOf(namespace, id));
      return title;
    }).catch(() => title);

  async function nameLocalConversation(namespace: string, written: StoredChatSession) {
    const key = keyOf(namespace, written.id);
    const pending = pendingNames.get(key);
    pendingNames.delete(key);
    // Only a title that was derived from the first message is replaced by a generated one.
    if (!written.title || written.title !== deriveTitle(written.messages)) return null;
    const title = await (pending ?? askForName(key, written.modelKey, firstExchangeText(written.messages)));
    if (!title) return null;
    const stored = await client.readChat(namespace, written.id).catch(() => undefined);
    if (stored === undefined || (stored && stored.title !== written.title)) return null;
    namingAttempts.delete(key);
    return title;
  }

  return {
    async list(namespace) {
      const chats = await withRuntime(() => client.listChats(namespace));
      return chats.filter((chat) => !isPlaceholderShell(chat));
    },
    read,
    save: (namespace, session) => withRuntime(() => saveChat(namespace, session)),
    rename: (namespace, id, title) => inTurn(() => client.renameChat(namespace, id, title)),
    async delete(namespace, id) {
      // A cleared conversation goes on under the same id, and gets a title for what it becomes.
      pendingNames.delete(keyOf(namespace, id));
      namingAttempts.delete(keyOf(namespace, id));
      const stored = await client.readChat(namespace, id).catch(() => null);
      await client.deleteChat(namespace, id);
      forgetPictures(stored?.messages ?? []);
    },

    beginNaming(namespace, { id, modelKey, userText }) {
      const key = keyOf(namespace, id);
      const text = userText.trim();
      const naming = text && !pendingNames.has(key) && askForName(key, modelKey, `user: ${text}`);
      if (!naming) return undefined;
      const adoption = naming
        .then((title) => title && adoptEagerName(namespace, id, deriveTitleFromText(text), title))
        .catch(() => null);
      pendingNames.set(key, adoption);
      return adoption.then((title) => ({ title }));
    },
    persistProgress: async (namespace, session) => void (await writeMerged(namespace, session)),
    persistTurn: async (namespace, session) => ({
      title: nameLocalConversation(namespace, await writeMerged(namespace, session)),
    }),
  };
}
