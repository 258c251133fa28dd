import { deriveTitle } from '@orvelle/ai/chat-title.ts';
import type { ChatViewMessage, ChatViewPart } from '@orvelle/ai/chat-view-message.ts';
import type { ChatStore } from '../chat-store.ts';
import { isSnapshotOf, type Run } from './run.ts';

const isSameQuestion = (one: ChatViewPart, other: ChatViewPart) =>
  one.kind === 'question' && other.kind === 'question' && one.toolCallId === other.toolCallId;

/**
 * Stores a turn in the place of what the window had stored of it. It keeps the window's ids, so that a window
 * that comes back knows it again, and that storing it twice does no harm.
 */
export function salvageTurn(chats: ChatStore, { key, request, config, answer, isWhole }: Run) {
  const said = answer();
  const hasEnded = isWhole();
  if (said.length === 0 && !hasEnded) return;
  const chat = chats.read(key);
  const stored = chat?.messages ?? [];
  const partsOf = (messageId: string) => stored.find(({ id }) => id === messageId)?.parts;
  // The window's own message shows the attached files too.
  const asked = partsOf(request.userMessageId) ?? [{ kind: 'text', text: request.prompt }];
  const shown = partsOf(request.assistantMessageId) ?? [];
  // Only the window knows which questions were answered.
  const parts = said.map((part) => shown.find((other) => isSameQuestion(part, other)) ?? part);
  const turn: ChatViewMessage[] = [
    { id: request.userMessageId, role: 'user', parts: asked },
    {
      id: request.assistantMessageId,
      role: 'assistant',
      parts,
      ...(!hasEnded && { interrupted: true }),
    },
  ];
  const others = stored.filter((message) => !isSnapshotOf(request, message));
  const place = stored.findIndex((message) => isSnapshotOf(request, message));
  const messages = others.toSpliced(place < 0 ? others.length : place, 0, ...turn);
  const title = chat?.title || deriveTitle(messages);
  const modelKey = request.modelKey ?? chat?.modelKey ?? null;
  chats.save(
    key.namespace,
    { id: key.id, title, updatedAt: Date.now(), modelKey, messages },
    config.maxChatsPerAgent,
  );
}
