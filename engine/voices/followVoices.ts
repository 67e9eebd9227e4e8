export interface Choice {
  voice: number;
  /** 0 to 1. */
  confidence: number;
}

/** Neighbouring moments tell much the same, so that likelihoods are so many times surer than they have a right to be. */
const OVERCONFIDENCE = 20;

/** For each word and voice, the score of the best way through the words up to there. */
function bestWays(fits: readonly number[][], changeCost: (index: number) => number): number[][] {
  let before = fits[0]!.map(() => 0);
  return fits.map((fit, index) => {
    const changed = Math.max(...before) - changeCost(index);
    before = before.map((score, voice) => Math.max(score, changed) + fit[voice]!);
    return before;
  });
}

/**
 * Gives each word the voice that explains the whole talk best (Viterbi, from both ends). `fits[word][voice]` is a log
 * likelihood, `changeCosts[word]` what it costs when somebody else than before says that word.
 */
export function followVoices(fits: readonly number[][], changeCosts: readonly number[]): Choice[] {
  const forward = bestWays(fits, (index) => changeCosts[index]!);
  const backward = bestWays(fits.toReversed(), (index) => changeCosts[fits.length - index] ?? 0).reverse();
  return fits.map((fit, index) => {
    const scores = fit.map((own, voice) => forward[index]![voice]! + backward[index]![voice]! - own);
    const best = Math.max(...scores);
    const odds = scores.reduce((sum, score) => sum + Math.exp((score - best) / OVERCONFIDENCE), 0);
    // Of voices that are equal but for rounding, always the first: else wordless stretches would flicker.
    return { voice: scores.findIndex((score) => score > best - 1e-6), confidence: 1 / odds };
  });
}
