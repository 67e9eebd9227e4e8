/** Tells work that has waited whether it is still wanted. */
export function createEpoch() {
  let epoch = 0;
  /** The returned test holds until the epoch moves on. */
  const watch = (): (() => boolean) => {
    const noted = epoch;
    return () => noted === epoch;
  };
  return {
    watch,
    /** Ends all earlier work, and watches for the next such end. */
    next(): () => boolean {
      epoch++;
      return watch();
    },
  };
}
