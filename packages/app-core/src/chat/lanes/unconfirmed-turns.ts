import { messageText } from '@orvelle/ai/compaction.ts';
import { isFilePart } from '../messages/to-chat-view-message.ts';
import type { SentTurn } from './chat-backend.ts';
import type { CloudStateStore } from './cloud-state.ts';

/** The turns that were sent, and that the service has not confirmed yet. */
export function createUnconfirmedTurns(state: CloudStateStore) {
  const ids = new Set<string>();

  const list = (): SentTurn[] =>
    state.now.transcript
      .filter(({ id }) => ids.has(id))
      .map((turn) => ({ id: turn.id, text: messageText(turn), files: turn.parts.filter(isFilePart) }));

  return {
    list,
    add: (id: string) => void ids.add(id),
    confirm: (id: string) => void ids.delete(id),
    clear: () => ids.clear(),
    /**
     * Moves turns that never reached the service from the transcript back into the composer: the one with the
     * id `onlyId`, or all. Among later turns they would seem to have arrived.
     */
    giveBack(thread: string, onlyId?: string) {
      const turns = list().filter(({ id }) => !onlyId || id === onlyId);
      if (turns.length === 0) return;
      for (const { id } of turns) ids.delete(id);
      const transcript = state.now.transcript.filter(({ id }) => turns.every((turn) => turn.id !== id));
      state.set({ transcript, returned: { thread, turns } });
    },
  };
}
