/** Limits how many tasks run at once; the others queue, and leave the queue when they are aborted. */
export function createLanes(size: number) {
  const waiting: (() => void)[] = [];
  let free = size;

  const enter = (signal: AbortSignal): Promise<void> => {
    if (free > 0) {
      free -= 1;
      return Promise.resolve();
    }
    return new Promise((resolve, reject) => {
      // Runs only while the task still waits: `go` removes this listener, since a later abort
      // would find no entry and cut the last one off the queue.
      const leave = (): void => {
        waiting.splice(waiting.indexOf(go), 1);
        reject(signal.reason);
      };
      const go = (): void => {
        signal.removeEventListener('abort', leave);
        resolve();
      };
      signal.addEventListener('abort', leave, { once: true });
      waiting.push(go);
    });
  };

  return async <T>(signal: AbortSignal, work: () => Promise<T>): Promise<T> => {
    signal.throwIfAborted();
    await enter(signal);
    try {
      return await work();
    } finally {
      // The place passes straight to the longest waiting task without being counted as free, so a
      // newcomer can't slip in between.
      const next = waiting.shift();
      if (next) next();
      else free += 1;
    }
  };
}

export type Lanes = ReturnType<typeof createLanes>;
