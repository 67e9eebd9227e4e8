import { firstWhere } from '../cuts/firstWhere.ts';
import { middleOf, roundMs, type Span } from '../records/time.ts';

/** A word of a cut that also tells when it is said in its recording. */
type SourceTimed<W extends Span> = W & { sourceTimes: Span };

/** The words of a recording, ready to be placed on a cut of it. */
export const withSourceTimes = <W extends Span>(words: readonly W[]): SourceTimed<W>[] =>
  words.map((word) => ({ ...word, sourceTimes: { start: word.start, end: word.end } }));

/** The words of a cut, each by the stretch of a recording that plays under its middle. */
export const sourceTimesOnCut = <W extends Span>(
  words: readonly W[],
  stretches: readonly (Span & { at: number })[],
): (W | SourceTimed<W>)[] =>
  words.map((word) => {
    const stretch = stretches[firstWhere(stretches, ({ at }) => at > middleOf(word)) - 1];
    if (!stretch) return word;
    const shift = stretch.start - stretch.at;
    return { ...word, sourceTimes: { start: roundMs(word.start + shift), end: roundMs(word.end + shift) } };
  });
