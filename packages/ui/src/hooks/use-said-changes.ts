import { useEffect, useRef } from 'react';

/**
 * Has a screen reader say a text that stands on the page whenever it changes. A live region would do so, too, but the
 * dialog library leaves those readable behind a dialog, and from there Tab leads to the controls beside them.
 */
export function useSaidChanges(text: string) {
  const last = useRef(text);
  useEffect(() => {
    if (text && text !== last.current) document.ariaNotify?.(text);
    last.current = text;
  }, [text]);
}
