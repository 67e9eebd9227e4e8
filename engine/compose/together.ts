/**
 * Runs tasks side by side. When one fails the others are stopped and waited for, so that nothing still writes
 * when the caller cleans up.
 */
export async function together<T extends readonly unknown[]>(
  tasks: {
    [K in keyof T]: (signal: AbortSignal) => Promise<T[K]>;
  },
): Promise<T> {
  const stop = new AbortController();
  const running = tasks.map(async (task) => {
    try {
      return await task(stop.signal);
    } catch (error) {
      // Only the first reason is kept: the others fail because they were stopped.
      stop.abort(error);
      throw error;
    }
  });
  await Promise.allSettled(running);
  stop.signal.throwIfAborted();
  return (await Promise.all(running)) as unknown as T;
}
