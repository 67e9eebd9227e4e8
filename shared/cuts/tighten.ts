import type { TightenLevel } from '../records/renderJob.ts';
import { roundMs, type Span, secondsBetween } from '../records/time.ts';
import { PAD } from './autoSpans.ts';
import { type KeptSegment, mergeSpans, subtractSpans } from './spans.ts';
import { isFiller } from './wordKeys.ts';

export const DEFAULT_TIGHTEN = 'tight' satisfies TightenLevel;

/** What a level leaves: the longest silence between padded words, and whether filler words go too. */
const LEVELS = {
  gentle: { maxGap: 1.2, dropFillers: false },
  tight: { maxGap: 0.5, dropFillers: true },
};

/** A level that nobody knows counts as the default. */
const levelOf = (level: TightenLevel) =>
  Object.hasOwn(LEVELS, level) ? LEVELS[level as keyof typeof LEVELS] : LEVELS[DEFAULT_TIGHTEN];

export const dropsFillers = (level: TightenLevel): boolean => level !== 'off' && levelOf(level).dropFillers;

/** The silence that Tighten just leaves whole: a longer one is worth cutting. */
export const cuttableFloor = (): number => LEVELS.tight.maxGap + 2 * PAD;

/** A word of a transcript or of a caption preview. */
type SpokenWord = Span & ({ word: string } | { text: string });

const spoken = (word: SpokenWord): string => ('word' in word ? word.word : word.text);

/**
 * What a level keeps of a clip, in seconds from the start of its window; null when there is nothing to take out.
 * `words` and `cutSpans` count from there as well.
 */
export function planTighten(
  words: readonly SpokenWord[] | null | undefined,
  durationSec: number | null | undefined,
  level: TightenLevel,
  cutSpans: readonly Span[] | null = null,
  fillerWords = false,
): readonly KeptSegment[] | null {
  if (!durationSec) return null;
  const cuts = cutSpans ?? [];
  if (!words?.length || level === 'off')
    return mergeSpans(cuts).length > 0 ? subtractSpans([[0, durationSec]], cuts) : null;

  const { maxGap, dropFillers } = levelOf(level);
  const heard = dropFillers || fillerWords ? words.filter((word) => !isFiller(spoken(word))) : words;
  const kept: [number, number][] = [];
  for (const word of heard) {
    const start = Math.max(0, word.start - PAD);
    const end = Math.min(durationSec, word.end + PAD);
    const last = kept.at(-1);
    if (last && secondsBetween(last[1], start) <= maxGap) last[1] = Math.max(last[1], end);
    else if (end > start) kept.push([start, end]);
  }
  return subtractSpans(
    kept.map(([start, end]) => [roundMs(start), roundMs(end)]),
    cuts,
  );
}
