/** Work on its way from one producer to several workers; neither side runs ahead of the other. */
interface WorkQueue<T> {
  /** Waits while the queue is full. */
  put(item: T): Promise<void>;
  /** Waits for the next item; undefined when everything has been taken. */
  take(): Promise<T | undefined>;
  /** Nothing more will be put. */
  close(): void;
}

export function createWorkQueue<T>(size: number, signal: AbortSignal): WorkQueue<T> {
  const items: T[] = [];
  let closed = false;
  const waiters: (() => void)[] = [];
  const wake = (): void => {
    for (const waiter of waiters.splice(0)) waiter();
  };
  signal.addEventListener('abort', wake, { once: true });
  const change = async (): Promise<void> => {
    signal.throwIfAborted();
    await new Promise<void>((resolve) => waiters.push(resolve));
    signal.throwIfAborted();
  };
  // Look and take in one step: between two awaits another worker may have been faster.
  return {
    async put(item) {
      while (items.length >= size) await change();
      items.push(item);
      wake();
    },
    async take() {
      while (items.length === 0 && !closed) await change();
      const taken = items.shift();
      wake();
      return taken;
    },
    close() {
      closed = true;
      wake();
    },
  };
}
