/** Subscribers called in order over a copy, so that one may leave while it is being called. */
export interface Changes<Told extends unknown[] = []> {
  subscribe(callback: (...told: Told) => void): () => void;
  notify(...told: Told): void;
}

export function createChanges<Told extends unknown[] = []>(): Changes<Told> {
  const subscribers = new Set<(...told: Told) => void>();
  return {
    subscribe(callback) {
      subscribers.add(callback);
      return () => subscribers.delete(callback);
    },
    notify(...told) {
      for (const callback of [...subscribers]) callback(...told);
    },
  };
}
