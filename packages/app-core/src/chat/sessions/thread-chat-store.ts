import { deriveTitle, deriveTitleFromText } from '@orvelle/ai/chat-title.ts';
import type { StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import type { ThreadMeta } from '../../api/ai-routes.ts';
import { withThumbnailsAlone } from '../attachments/stored-pictures.ts';
import type { ChatSessionStore, TitleOutcome } from './chat-session-store.ts';
import type { ThreadApi } from './thread-api.ts';

const threadMetaOf = (title?: string | null, modelKey?: string | null): ThreadMeta => ({
  ...(title && { title }),
  ...(modelKey && { modelKey }),
});

const landedTitle = (answer?: TitleOutcome) => (answer?.title ? { title: answer.title } : undefined);

/**
 * The conversations of the cloud lane. The service stores their turns itself, so after a turn this only
 * brings the title and the model key up to date.
 */
export function createThreadChatStore(threads: ThreadApi): ChatSessionStore {
  /** The last list, which tells whether a title or a key still needs writing. */
  let baseline: readonly StoredChatSession[] = [];
  /** The title that was asked for each new conversation. These promises never reject. */
  const pendingNames = new Map<string, Promise<TitleOutcome>>();

  const append: ThreadApi['append'] = async (id, messages, ...more) =>
    threads.append(id, await withThumbnailsAlone(messages), ...more);

  return {
    async list() {
      baseline = await threads.list();
      return baseline;
    },
    read: (_namespace, id) => threads.read(id),
    save: async (_namespace, { id, messages, title, modelKey }) =>
      void (await append(id, messages, threadMetaOf(title, modelKey))),
    rename: (_namespace, id, title) => threads.rename(id, title),

    async delete(_namespace, id, replacedBy) {
      // The request for a title creates the thread, so the delete waits until it has ended.
      await pendingNames.get(id);
      await threads.remove(id, replacedBy);
      // A cleared conversation goes on under the same id, and gets a new title.
      pendingNames.delete(id);
      baseline = baseline.filter((listed) => listed.id !== id);
    },

    async moveToLane(_namespace, session, from, to) {
      if (from !== 'cloud' || to === 'cloud') return session.id;
      const id = crypto.randomUUID();
      const meta = threadMetaOf(session.title, session.modelKey);
      await append(id, session.messages, meta, { replaces: session.id });
      return id;
    },

    beginNaming(_namespace, { id, modelKey, userText }) {
      const title = deriveTitleFromText(userText);
      if (threads.beginNaming && title && !pendingNames.has(id)) {
        const asked = threads.beginNaming(id, { title, userText, ...(modelKey && { modelKey }) });
        pendingNames.set(
          id,
          asked.catch(() => ({ title: null })),
        );
      }
      return pendingNames.get(id);
    },

    async persistTurn(_namespace, { id, title, modelKey, messages }, lane) {
      const early = await pendingNames.get(id);
      const listed = baseline.find((session) => session.id === id);
      // The title is written only once. Sent with every turn, it would undo one that the person has typed.
      const newTitle = typeof early?.title === 'string' || listed?.title ? '' : title;
      const patch: ThreadMeta = {
        ...threadMetaOf(newTitle, modelKey === listed?.modelKey ? null : modelKey),
        ...(newTitle && { titleDerived: true }),
      };
      const isUnnamed = ['', deriveTitle(messages), early?.title].includes(title);
      const earlyOutcome = isUnnamed ? landedTitle(early) : undefined;

      if (lane !== 'cloud') return landedTitle(await append(id, messages, patch)) ?? earlyOutcome;
      if (Object.keys(patch).length === 0) return earlyOutcome;
      return landedTitle(await threads.patchMeta(id, patch)) ?? earlyOutcome;
    },
  };
}
