/** A signal without a payload. `subscribe` has the shape that `useSyncExternalStore` asks for. */
export function createEmitter() {
  const listeners = new Set<() => void>();
  return {
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    publish() {
      for (const listener of listeners) listener();
    },
  };
}
