import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import type { StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import { viewText } from '../messages/view-text.ts';
import { isWhole } from './cloud-transcript.ts';

type Turns = readonly ChatViewMessage[];

const answerBehind = (turns: Turns, index: number) =>
  turns[index + 1]?.role === 'assistant' ? turns[index + 1] : undefined;

function areOneAnswer(one?: ChatViewMessage, other?: ChatViewMessage) {
  if (!one || !other) return false;
  const [shorter = '', longer = ''] = [one, other].map(viewText).sort();
  return longer.startsWith(shorter);
}

/**
 * The stored turns under the ids that they have on this page, which `shown` holds. A service may store a turn under an
 * id of its own. The person's turn is then known by its words, and an answer by the turn that it follows. Of two equal
 * questions, such as "yes" and "yes", the one with the same answer is meant, or else one whose answer was not heard.
 */
export function knownTurns(
  { messages: stored, isAnswering }: Pick<StoredChatSession, 'messages' | 'isAnswering'>,
  shown: Turns,
): ChatViewMessage[] {
  const storedIds = new Set(stored.map(({ id }) => id));
  const known = new Map(shown.map((turn) => [turn.id, turn]));
  let next = 0;

  function placeOf(turn: ChatViewMessage, answer?: ChatViewMessage) {
    if (known.has(turn.id)) return shown.findIndex(({ id }) => id === turn.id);
    const words = viewText(turn);
    const places = shown.flatMap((other, place) => {
      const isCandidate = place >= next && other.role === 'user' && !storedIds.has(other.id);
      return isCandidate && viewText(other) === words ? place : [];
    });
    return (
      places.find((place) => areOneAnswer(answerBehind(shown, place), answer)) ??
      places.find((place) => !answerBehind(shown, place)) ??
      places[0] ??
      -1
    );
  }

  for (const [index, turn] of stored.entries()) {
    if (turn.role !== 'user') continue;
    const answer = answerBehind(stored, index);
    const place = placeOf(turn, answer);
    const ours = shown[place];
    if (!ours) continue;
    next = place + 1;
    known.set(turn.id, ours);
    const heard = answerBehind(shown, place);
    if (answer && heard && !known.has(answer.id) && !storedIds.has(heard.id)) known.set(answer.id, heard);
  }

  return stored.map((turn) => {
    const ours = known.get(turn.id);
    if (!ours) return turn;
    // Unless the service tells when it is answering, it does not tell either which answers have broken off.
    const isCutOff = isAnswering === undefined && ours.unfinished && isWhole(turn);
    return { ...turn, id: ours.id, ...(isCutOff && { unfinished: true }) };
  });
}
