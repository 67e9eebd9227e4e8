import { createChanges } from '../../../shared/general/changes.ts';

/** What was asked for, with a number that rises with every request of its channel. */
export type Asked<T> = T & { seq: number };

/** Holds one request from one part of the page to another until somebody takes it. */
export interface AskChannel<T extends object> {
  ask(value: T): void;
  asked(): Asked<T> | null;
  clear(): void;
  subscribe(callback: () => void): () => void;
}

export function createAsk<T extends object>(): AskChannel<T> {
  const changes = createChanges();
  let seq = 0;
  let pending: Asked<T> | null = null;
  return {
    ask(value) {
      pending = { ...value, seq: ++seq };
      changes.notify();
    },
    asked: () => pending,
    clear() {
      if (!pending) return;
      pending = null;
      changes.notify();
    },
    subscribe: changes.subscribe,
  };
}
