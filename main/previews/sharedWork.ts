interface Work<T> {
  answer: Promise<T>;
  stop: AbortController;
  waiting: number;
}

/** Lets everybody who asks for the same thing at once have one answer, and stops the work when nobody waits for it. */
export function createSharedWork<T>() {
  const works = new Map<string, Work<T>>();

  const begin = (key: string, start: (signal: AbortSignal) => Promise<T>): Work<T> => {
    const stop = new AbortController();
    const work: Work<T> = { answer: start(stop.signal), stop, waiting: 0 };
    works.set(key, work);
    const end = (): void => {
      if (works.get(key) === work) works.delete(key);
    };
    work.answer.then(end, end);
    return work;
  };

  const stop = (key: string, work: Work<T>): void => {
    // Whoever asks from now on must not join work that is being stopped.
    works.delete(key);
    work.stop.abort(new Error('nobody waits for this any longer'));
  };

  /** Resolves to null for a caller whose signal aborts. */
  const join = async (
    key: string,
    signal: AbortSignal,
    start: (signal: AbortSignal) => Promise<T>,
  ): Promise<T | null> => {
    if (signal.aborted) return null;
    const work = works.get(key) ?? begin(key, start);
    work.waiting += 1;
    let leave = (): void => {};
    const left = new Promise<null>((resolve) => {
      leave = () => resolve(null);
    });
    signal.addEventListener('abort', leave, { once: true });
    try {
      return await Promise.race([work.answer, left]);
    } finally {
      signal.removeEventListener('abort', leave);
      work.waiting -= 1;
      if (work.waiting === 0 && works.get(key) === work) stop(key, work);
    }
  };

  return {
    join,
    stopAll(): void {
      for (const [key, work] of [...works]) stop(key, work);
    },
  };
}
