import { useState } from 'react';

interface HoldingRead<Answer> {
  data: Answer | null;
  error: unknown;
  isHeldOver: boolean;
}

/**
 * What may be drawn of a read that holds over. The last question's answer waits for the next one's, but not
 * beyond its failure: it would then stand under another's name. Once gone, it does not come back.
 */
export function useStandingAnswer<Answer>({ data, error, isHeldOver }: HoldingRead<Answer>): Answer | null {
  const [hadLapsed, setHadLapsed] = useState(false);
  const hasLapsed = isHeldOver && (hadLapsed || error !== null);
  if (hasLapsed !== hadLapsed) setHadLapsed(hasLapsed);
  return hasLapsed ? null : data;
}
