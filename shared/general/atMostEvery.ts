/** Runs the operation only when so long has passed since it last ran; answers whether it did. */
export function atMostEvery(ms: number, operation: () => void, now = Date.now): () => boolean {
  let last = Number.NEGATIVE_INFINITY;
  return () => {
    const at = now();
    if (at - last < ms) return false;
    last = at;
    operation();
    return true;
  };
}
