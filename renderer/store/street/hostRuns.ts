/** Names for runs of the host. The random part keeps them apart from those of the page before a reload. */
export function runTokens(prefix: string): () => string {
  let count = 0;
  return () => `${prefix}${++count}-${Math.random().toString(36).slice(2, 8)}`;
}

/** The host's answer, or null however the request fails. */
export async function orNull<T>(request: () => Promise<T>): Promise<T | null> {
  try {
    return await request();
  } catch {
    return null;
  }
}
