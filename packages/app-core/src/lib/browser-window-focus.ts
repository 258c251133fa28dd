export interface BillingWindowFocus {
  subscribe(onFocus: () => void): () => void;
}

/** One listener on the window, shared by all subscribers and held only while there are any. */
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
