/** One sleep blocker for all who hold it. Each hold answers its release, which works once. */
export function createKeepAwake(startBlocker: () => () => void): () => () => void {
  const holds = new Set<object>();
  let stopBlocker = (): void => {};
  return () => {
    if (holds.size === 0) stopBlocker = startBlocker();
    const hold = {};
    holds.add(hold);
    return () => {
      if (holds.delete(hold) && holds.size === 0) stopBlocker();
    };
  };
}
