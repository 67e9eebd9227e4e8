/** Lets a key through at most `max` times within a period. */
export function createLimit(max: number, periodMs: number) {
  const times = new Map<string, number[]>();
  return {
    take(key: string, now: number): boolean {
      for (const [other, at] of times) if ((at.at(-1) ?? 0) <= now - periodMs) times.delete(other);
      const recent = (times.get(key) ?? []).filter((at) => at > now - periodMs);
      if (recent.length >= max) return false;
      times.set(key, [...recent, now]);
      return true;
    },
    forget(key: string): void {
      times.delete(key);
    },
  };
}
