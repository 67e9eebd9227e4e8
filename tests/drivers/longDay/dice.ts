/** Random choices that are the same for the same seed. */
export function createDice(seed: number) {
  let state = seed;
  /** From 0 to just under 1 (mulberry32). */
  const roll = (): number => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  return {
    roll,
    chance: (share: number): boolean => roll() < share,
    /** A whole number; both ends may come. */
    between: (least: number, most: number): number => least + Math.floor(roll() * (most - least + 1)),
    oneOf: <T>(choices: readonly T[]): T => choices[Math.floor(roll() * choices.length)]!,
    weighted<T>(choices: readonly T[], weightOf: (choice: T) => number): T | undefined {
      const weights = choices.map(weightOf);
      let left = roll() * weights.reduce((sum, weight) => sum + weight, 0);
      return choices.find((_, index) => {
        left -= weights[index]!;
        return left < 0;
      });
    },
  };
}

export type Dice = ReturnType<typeof createDice>;
