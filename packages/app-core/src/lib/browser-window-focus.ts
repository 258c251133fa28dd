export interface BillingWindowFocus {
  subscribe(onFocus: () => void): () => void;
}

/** A minimised window that is opened again comes into view and gets the focus within this time. */
const ONE_RETURN_MS = 1000;

/**
 * Tells subscribers once when the person comes back to the window. It takes two events: a window that was
 * behind another one stays visible all the time and only gets the focus, and one that comes into view may not
 * get it.
 */
export const browserWindowFocus = (): BillingWindowFocus => ({
  subscribe(onFocus) {
    const subscription = new AbortController();
    const { signal } = subscription;
    let last: Event | undefined;
    function hear(event: Event) {
      const isSameReturn =
        last && last.type !== event.type && event.timeStamp - last.timeStamp < ONE_RETURN_MS;
      last = event;
      if (!isSameReturn) onFocus();
    }
    globalThis.window?.addEventListener('focus', hear, { signal });
    globalThis.document?.addEventListener(
      'visibilitychange',
      (event) => document.visibilityState === 'visible' && hear(event),
      { signal },
    );
    return () => subscription.abort();
  },
});
