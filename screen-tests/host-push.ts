/** A push of the host, played by the test: `subscribe` goes into the bridge. */
export function hostPush<Payload>() {
  const listeners = new Set<(payload: Payload) => void>();
  return {
    subscribe(listener: (payload: Payload) => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    publish(payload: Payload) {
      for (const listener of listeners) listener(payload);
    },
  };
}
