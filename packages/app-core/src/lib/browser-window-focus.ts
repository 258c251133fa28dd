export interface BillingWindowFocus {
  subscribe(onFocus: () => void): () => void;
}

/**
 * Tells subscribers when the person comes back to the window. It takes two events: a window that was behind
 * another one stays visible all the time and only gets the focus, and one that comes into view may not get it.
 */
export const browserWindowFocus = (): BillingWindowFocus => ({
  subscribe(onFocus) {
    const subscription = new AbortController();
    const { signal } = subscription;
    globalThis.window?.addEventListener('focus', () => onFocus(), { signal });
    globalThis.document?.addEventListener(
      'visibilitychange',
      () => document.visibilityState === 'visible' && onFocus(),
      { signal },
    );
    return () => subscription.abort();
  },
});
