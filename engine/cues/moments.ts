import type { Cues } from '../../shared/records/speech.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { saidSentences } from '../highlights/saidSentences.ts';
import { wordSignals } from '../highlights/signals.ts';
import { findSentences, plainWord } from '../speech/sentences.ts';

/** The least time between two zooms; more frequent ones lose their effect. */
const APART_SEC = 15;
/** About what one strong word is worth. */
const LEAST_WORTH = 0.9;

const NOBODY: ReadonlySet<string> = new Set();
const isStrong = ({ text }: TranscriptWord): boolean =>
  wordSignals(plainWord(text), false, NOBODY).length > 0;

/** The key word of each of the strongest sentences. Of two that are too close, the stronger wins. */
export function findMoments(words: readonly TranscriptWord[]): Cues['moments'] {
  const places = findSentences(words);
  const strong = saidSentences(words, NOBODY, null)
    .map(({ worth, housekeeping }, index) => ({ ...places[index]!, worth, housekeeping }))
    .filter(({ worth, housekeeping }) => worth >= LEAST_WORTH && !housekeeping)
    .sort((a, b) => b.worth - a.worth);
  const taken: number[] = [];
  for (const { from, to } of strong) {
    const at = from + Math.max(0, words.slice(from, to).findIndex(isStrong));
    const { start } = words[at]!;
    if (taken.every((other) => Math.abs(words[other]!.start - start) >= APART_SEC)) taken.push(at);
  }
  return taken.sort((a, b) => a - b).map((at) => ({ at }));
}
