import { useEffect, useEffectEvent } from 'react';

/** What takes Escape for itself while it is open. */
const OPEN_LAYER = ':is([role=dialog], [role=alertdialog], [role=menu], [role=listbox])[data-open]';
const TERMINAL = '.xterm';

/** Escape stops the run from anywhere, unless it was meant for something else. */
export function useEscapeToStop(busy: boolean, onStop: () => void) {
  const stop = useEffectEvent(onStop);

  useEffect(() => {
    if (!busy) return;
    let isSpokenFor = false;
    // Asked on the key's way down: by the time it has come up again, the layer has closed.
    function onKeyDownCapture({ key, target }: KeyboardEvent) {
      if (key !== 'Escape') return;
      const isInTerminal = target instanceof Element && target.closest(TERMINAL) !== null;
      isSpokenFor = isInTerminal || document.querySelector(OPEN_LAYER) !== null;
    }
    function onKeyDown(event: KeyboardEvent) {
      if (
        event.key !== 'Escape' ||
        isSpokenFor ||
        event.defaultPrevented ||
        event.repeat ||
        event.isComposing
      )
        return;
      // So that a second view of the same run leaves it alone.
      event.preventDefault();
      stop();
    }
    const listening = new AbortController();
    const { signal } = listening;
    window.addEventListener('keydown', onKeyDownCapture, { capture: true, signal });
    window.addEventListener('keydown', onKeyDown, { signal });
    return () => listening.abort();
  }, [busy]);
}
