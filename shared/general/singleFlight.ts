/** Lets everybody who asks for the same key while its work is under way have that work's answer. */
export function createSingleFlight<T>() {
  const pending = new Map<string, Promise<T>>();
  return {
    pending: (key: string): Promise<T> | undefined => pending.get(key),
    run(key: string, work: () => Promise<T>): Promise<T> {
      const running = pending.get(key);
      if (running) return running;
      const started = work().finally(() => pending.delete(key));
      pending.set(key, started);
      return started;
    },
  };
}
