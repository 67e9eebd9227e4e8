/*
 * Clusters from the bottom up: each turn starts as a group of its own, and the pair that loses
 * least by being described as one is merged. The table of pair costs is mended after each merge
 * instead of built anew.
 */
import { gainApart, leaningOn, logSpread, together, type Voice } from './voice.ts';

/** A turn has hardly more moments than a voice has numbers. */
const STEADYING_STEPS = 20;

/** Joins the two most alike of these short turns again and again, until so many voices are left. */
export function joinVoices(turns: readonly Voice[], count: number): Voice[] {
  const everybody = together(turns);
  const steady = turns.map((turn) => leaningOn(turn, everybody, STEADYING_STEPS));
  // Costs come from `steady`; `own` stays free of the admixture and is what the caller gets back.
  const groups = turns.map((turn, index) => ({ own: turn, steady: steady[index]! }));
  const spreads = new Map(steady.map((voice) => [voice, logSpread(voice)]));
  const cost = (i: number, j: number) =>
    gainApart(groups[i]!.steady, groups[j]!.steady, (voice) => spreads.get(voice)!);
  const rows = groups.map((_, i) => groups.slice(0, i).map((_, j) => cost(i, j)));
  while (groups.length > count) {
    let [least, first, second] = [Number.POSITIVE_INFINITY, 1, 0];
    for (let i = 1; i < rows.length; i++)
      for (let j = 0; j < i; j++) if (rows[i]![j]! < least) [least, first, second] = [rows[i]![j]!, i, j];
    // `first` is the larger index, since j < i, so taking it out leaves `second` in place.
    const [a, b] = [groups.splice(first, 1)[0]!, groups[second]!];
    const both = { own: together([a.own, b.own]), steady: together([a.steady, b.steady]) };
    groups[second] = both;
    spreads.set(both.steady, logSpread(both.steady));
    rows.splice(first, 1);
    for (const row of rows) row.splice(first, 1);
    rows[second] = rows[second]!.map((_, j) => cost(second, j));
    // Row i has columns below i only, so later rows hold their cost to the merged group in this
    // column.
    for (let i = second + 1; i < groups.length; i++) rows[i]![second] = cost(i, second);
  }
  return groups.map(({ own }) => own);
}
