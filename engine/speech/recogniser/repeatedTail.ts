/** People say "no, no, no", but not for so many tokens, and no longer phrase so many times. */
const LEAST_TOKENS = 16;
const LEAST_REPEATS = 3;

/** How many of the last tokens only repeat the phrase before them, again and again; 0 for what a person might say. */
export function repeatedTail(tokens: readonly number[]): number {
  const last = tokens.length - 1;
  for (let period = 1; period * (LEAST_REPEATS + 1) <= tokens.length; period++) {
    let same = 0;
    while (same + period <= last && tokens[last - same] === tokens[last - same - period]) same++;
    if (same >= Math.max(LEAST_TOKENS, period * LEAST_REPEATS)) return same;
  }
  return 0;
}
