export interface BillingWindowFocus {
  subscribe(onFocus: () => void): () => void;
}

/** Tells subscribers when the window gets the focus. They share one listener, held only while needed. */
export function browserWindowFocus(): BillingWindowFocus {
  // A list, not a set: two readers may pass the same function, and each must be able to leave alone.
  const subscribers: (() => void)[] = [];
  const notify = () => {
    for (const subscriber of [...subscribers]) subscriber();
  };
  return {
    subscribe(onFocus) {
      if (subscribers.push(onFocus) === 1) globalThis.window?.addEventListener('focus', notify);
      return () => {
        const index = subscribers.indexOf(onFocus);
        if (index >= 0) subscribers.splice(index, 1);
        if (subscribers.length === 0) globalThis.window?.removeEventListener('focus', notify);
      };
    },
  };
}
