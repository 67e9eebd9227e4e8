import { firstWhere } from '../../../shared/cuts/firstWhere.ts';
import type { CaptionPhrase } from '../../../shared/records/overlays.ts';

type Phrases = readonly CaptionPhrase[];

/** The times at which the caption on screen can change, ascending. */
export function captionBoundaries(phrases: Phrases): number[] {
  const times = phrases.flatMap(({ start, end, words }) => [
    start,
    end,
    ...words.flatMap((word) => [word.start, word.at ?? word.start]),
  ]);
  return [...new Set(times)].sort((a, b) => a - b);
}

/** The last boundary at or before `t`; minus infinity before the first. */
export const captionStep = (boundaries: readonly number[], t: number): number =>
  boundaries[firstWhere(boundaries, (boundary) => boundary > t) - 1] ?? Number.NEGATIVE_INFINITY;

export const activeAt = (phrases: Phrases, t: number): CaptionPhrase | null =>
  phrases.find(({ start, end }) => start <= t && t < end) ?? null;

/** Two times with the same key show the same caption. */
export function captionKey(phrases: Phrases, t: number, karaoke: boolean): string {
  const phrase = activeAt(phrases, t);
  if (!phrase) return '-';
  if (!karaoke) return `${phrase.start}`;
  return `${phrase.start}:${phrase.words.filter(({ at, start }) => (at ?? start) <= t).length}`;
}
