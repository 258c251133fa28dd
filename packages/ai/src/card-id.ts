/**
 * A data part sent again under its id replaces the first; without one it is drawn a second time.
 * So the service, and the page when it restores a conversation, both give a card this id.
 */
export const cardId = ({ runId, toolCallId = '' }: { runId: string; toolCallId?: string }) =>
  `${runId}:${toolCallId}`;
