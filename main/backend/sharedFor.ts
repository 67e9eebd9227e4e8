/** Starts an operation and hands out the same answer to everybody who asks within the period. */
export function sharedFor<T>(
  periodMs: number,
  operation: () => Promise<T>,
  now = () => performance.now(),
): () => Promise<T> {
  let last: { startedAt: number; answer: Promise<T> } | null = null;
  return () => {
    if (!last || now() - last.startedAt >= periodMs) last = { startedAt: now(), answer: operation() };
    return last.answer;
  };
}
