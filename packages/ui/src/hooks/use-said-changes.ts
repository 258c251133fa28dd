import { useEffect, useRef } from 'react';
import { say } from '../lib/say.ts';

/**
 * Has a screen reader say a text that stands on the page whenever it changes. A live region would do so, too, but the
 * dialog library leaves those readable behind a dialog, and from there Tab leads to the controls beside them.
 */
export function useSaidChanges(text: string) {
  const last = useRef(text);
  useEffect(() => {
    if (text && text !== last.current) say(text);
    last.current = text;
  }, [text]);
}
