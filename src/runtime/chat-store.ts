import { globSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { readJsonFile, writeJsonFile } from '@orvelle/agent-core/json-file.ts';
import { chatsRoot, pathNameOf } from '@orvelle/agent-core/runtime-paths.ts';
import { isStoredChatSession, type StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import { runFolders } from './run-folder.ts';
import { removeAttachments } from './runs/attachments.ts';

export interface ChatKey {
  namespace: string;
  id: string;
}

/** What a CLI needs to go on with a conversation, and what was last chosen in it. */
export interface SessionHandle {
  cli: string;
  conversationId: string;
  folder: string;
  model?: string;
  effort?: string;
  /** Said ahead of the next message, if the last answer did not come to its end. */
  stopNote?: string;
}

/** A name that is unique to a conversation and safe in a path. */
export const chatName = ({ namespace, id }: ChatKey) => pathNameOf(JSON.stringify([namespace, id]));

export type ChatStore = ReturnType<typeof openChatStore>;

/** A folder for each namespace, and in it a file for each chat and one for its handle. */
export function openChatStore(dataRoot: string) {
  const folderOf = (namespace: string) => join(chatsRoot(dataRoot), pathNameOf(namespace));
  const fileOf = (key: ChatKey, kind: 'chat' | 'handle') =>
    join(folderOf(key.namespace), `${chatName(key)}.${kind}.json`);
  const readHandle = (key: ChatKey) => readJsonFile(fileOf(key, 'handle')) as SessionHandle | undefined;

  /** Newest first. A damaged file costs only its own chat. */
  const list = (namespace: string) =>
    globSync('*.chat.json', { cwd: folderOf(namespace) })
      .map((name) => readJsonFile(join(folderOf(namespace), name)))
      .filter(isStoredChatSession)
      .sort((one, other) => other.updatedAt - one.updatedAt);

  function remove(key: ChatKey) {
    // A turn that got no answer has left its attached files but no handle that names
    // their folder, so every folder is searched.
    const folders = [...runFolders(dataRoot), readHandle(key)?.folder];
    rmSync(fileOf(key, 'handle'), { force: true });
    rmSync(fileOf(key, 'chat'), { force: true });
    for (const folder of folders) if (folder) removeAttachments(folder, chatName(key));
  }

  return {
    list,
    remove,
    readHandle,
    saveHandle: (key: ChatKey, handle: SessionHandle) => writeJsonFile(fileOf(key, 'handle'), handle),

    read(key: ChatKey) {
      const chat = readJsonFile(fileOf(key, 'chat'));
      return isStoredChatSession(chat) ? chat : undefined;
    },

    /** Keeps the `limit` newest chats of the namespace. */
    save(namespace: string, chat: StoredChatSession, limit = Number.POSITIVE_INFINITY) {
      writeJsonFile(fileOf({ namespace, id: chat.id }, 'chat'), chat);
      // A running turn is saved at every step, so the chats are read only when there are too many.
      if (globSync('*.chat.json', { cwd: folderOf(namespace) }).length <= limit) return;
      // The chat that was just saved stays. After the clock was set back, it would count as the oldest.
      const others = list(namespace).filter(({ id }) => id !== chat.id);
      for (const { id } of others.slice(limit - 1)) remove({ namespace, id });
    },
  };
}
