/** Subscribers called in order over a copy, so that one may leave while it is being called. */
export interface Changes {
  subscribe(callback: () => void): () => void;
  notify(): void;
}

export function createChanges(): Changes {
  const subscribers = new Set<() => void>();
  return {
    subscribe(callback) {
      subscribers.add(callback);
      return () => subscribers.delete(callback);
    },
    notify() {
      for (const callback of [...subscribers]) callback();
    },
  };
}
