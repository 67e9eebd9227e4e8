import type { CaptionPhrase } from '../records/overlays.ts';
import { roundMs } from '../records/time.ts';

/** Loudness in dB, one value for each bin of a timeline. */
export type OnsetEnvelope = ArrayLike<number>;

export const ONSET_BIN_SEC = 0.01;

interface OnsetRule {
  /** How far before a word's start its sound may begin. */
  lookbackSec: number;
  pauseSec: number;
  /** Above the noise floor: what still counts as quiet, and what a rise must reach. */
  quietDb: number;
  riseDb: number;
  sustainSec: number;
}

const DEFAULT_ONSET_RULE: OnsetRule = {
  lookbackSec: 0.6,
  pauseSec: 0.08,
  quietDb: 8,
  riseDb: 12,
  sustainSec: 0.03,
};

const bins = (sec: number): number => Math.max(1, Math.round(sec / ONSET_BIN_SEC));
const binAt = (sec: number): number => Math.floor(sec / ONSET_BIN_SEC + 1e-9);

/** The noise floor of a stretch: the level of its quietest tenth. */
function noiseFloor(envelope: OnsetEnvelope, from: number, to: number): number {
  const levels = Float64Array.from({ length: to - from }, (_, at) => envelope[from + at]!).sort();
  return levels[Math.floor(levels.length / 10)]!;
}

/** Where the sound after the last pause between `lo` and `hi` begins, or null. */
function onsetBefore(
  envelope: OnsetEnvelope,
  lo: number,
  hi: number,
  rule: OnsetRule = DEFAULT_ONSET_RULE,
): number | null {
  const pause = bins(rule.pauseSec);
  const sustain = bins(rule.sustainSec);
  const first = Math.max(0, binAt(lo));
  const last = Math.min(envelope.length - sustain, binAt(hi));
  if (last - first < pause) return null;

  const floor = noiseFloor(envelope, first, last + sustain);
  const staysLoud = (from: number): boolean => {
    for (let at = from; at < from + sustain; at++) if (!(envelope[at]! > floor + rule.riseDb)) return false;
    return true;
  };

  let quiet = 0;
  let paused = false;
  let rise: number | null = null;
  let onset: number | null = null;
  for (let at = first; at <= last; at++) {
    if (envelope[at]! < floor + rule.quietDb) {
      quiet += 1;
      rise = null;
      if (quiet >= pause) {
        paused = true;
        onset = null;
      }
      continue;
    }
    quiet = 0;
    rise ??= at;
    if (paused && onset === null && staysLoud(at)) onset = rise;
  }
  return onset === null ? null : roundMs(onset * ONSET_BIN_SEC);
}

/** Each phrase stays until the next one comes. */
export const withoutGaps = (phrases: readonly CaptionPhrase[]): CaptionPhrase[] =>
  phrases.map((phrase, at) => ({ ...phrase, end: phrases[at + 1]?.start ?? phrase.end }));

/**
 * Phrases whose words light when they are heard to begin: recognisers place a word's start late. What is heard before
 * `from` isn't theirs.
 */
export function anchorCaptions(
  phrases: CaptionPhrase[],
  envelope: OnsetEnvelope,
  rule: OnsetRule = DEFAULT_ONSET_RULE,
  from = 0,
): CaptionPhrase[] {
  if (envelope.length === 0) return phrases;
  let spokenUntil = from;
  const anchored = phrases.map((phrase): CaptionPhrase => {
    const words = phrase.words.map((word) => {
      const onset = onsetBefore(
        envelope,
        Math.max(spokenUntil, word.start - rule.lookbackSec),
        word.start,
        rule,
      );
      spokenUntil = Math.max(spokenUntil, word.end);
      return onset !== null && onset < word.start - 1e-6 ? { ...word, at: onset } : word;
    });
    return { ...phrase, words, start: Math.min(phrase.start, words[0]?.at ?? phrase.start) };
  });
  return withoutGaps(anchored);
}
