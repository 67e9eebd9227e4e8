/** Rounds to so many decimals, halves upward. */
export const roundTo = (decimals: number, value: number): number => {
  const factor = 10 ** decimals;
  return Math.floor(value * factor + 0.5) / factor;
};
