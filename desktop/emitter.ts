import type { CancellableEvent, Unsubscribe } from './types.ts';

type AnyListener = (...args: never[]) => void;

interface Emitter<Events> {
  on<K extends keyof Events>(event: K, listener: Events[K]): Unsubscribe;
  emit<K extends keyof Events>(
    event: K,
    ...args: Events[K] extends (...args: infer A) => void ? A : never
  ): void;
  /** Emits an event whose first argument listeners may cancel; answers whether one did. */
  emitCancellable<K extends keyof Events>(
    event: K,
    ...args: Events[K] extends (event: CancellableEvent, ...args: infer A) => void ? A : never
  ): boolean;
  has(event: keyof Events): boolean;
}

export function createEmitter<Events extends { [K in keyof Events]: AnyListener }>(): Emitter<Events> {
  const listeners = new Map<keyof Events, Set<{ call: AnyListener }>>();

  const deliver = (event: keyof Events, args: unknown[]): void => {
    // A copy: a listener may remove itself, or add another, while the event is on its way.
    for (const { call } of [...(listeners.get(event) ?? [])]) call(...(args as never[]));
  };

  return {
    on(event, listener) {
      const entry = { call: listener };
      const group = listeners.get(event) ?? new Set();
      listeners.set(event, group.add(entry));
      return () => void group.delete(entry);
    },
    emit: (event, ...args) => deliver(event, args),
    emitCancellable(event, ...args) {
      let cancelled = false;
      const preventDefault = () => {
        cancelled = true;
      };
      deliver(event, [{ preventDefault }, ...args]);
      return cancelled;
    },
    has: (event) => (listeners.get(event)?.size ?? 0) > 0,
  };
}
