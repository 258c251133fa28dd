import { type ReactNode, useEffect, useRef, useState } from 'react';
import { say } from '../../../lib/say.ts';

/** What was said on the chat page is not said again when the side panel shows it. */
const said = new Set<string>();

interface SpokenProps {
  id: string;
  /** Whether it came while the reader was listening. What a stored conversation holds is not said again. */
  isNew: boolean;
  isWhole: boolean;
  children: ReactNode;
}

/**
 * Has a screen reader say what is drawn in it, once that is whole. The log can't do so itself, since a screen
 * reader drops for good what comes into it while it is busy. See https://github.com/nvaccess/nvda/issues/20871.
 */
export function Spoken({ id, isNew, isWhole, children }: SpokenProps) {
  const box = useRef<HTMLDivElement>(null);
  const [isToSay] = useState(isNew);
  useEffect(() => {
    if (!isToSay || !isWhole || said.has(id) || !box.current) return;
    said.add(id);
    // biome-ignore lint/performance/useDomNodeTextContent: it runs the cells of a table together
    say(box.current.innerText);
  }, [id, isToSay, isWhole]);
  return <div ref={box}>{children}</div>;
}
