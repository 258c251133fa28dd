/** Tells cards apart. A model server may use the id of a call again in a later run. */
export const cardId = ({ runId, toolCallId = '' }: { runId: string; toolCallId?: string }) =>
  `${runId}:${toolCallId}`;
