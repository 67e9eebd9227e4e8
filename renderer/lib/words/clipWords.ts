import { punctuationOf } from '../../../shared/caption/punctuation.ts';
import { roundMs, type Span } from '../../../shared/records/time.ts';
import type { TranscriptWord } from '../../../shared/records/words.ts';

/** Whether two times are the same whole millisecond. */
export const sameMs = (a: number, b: number): boolean => roundMs(a) === roundMs(b);

/** The first word that starts at a time, as it was transcribed. */
export const rawWordAt = <W extends { start: number }>(words: readonly W[], start: number): W | undefined =>
  words.find((word) => sameMs(word.start, start));

const within = <T extends Span>(spans: readonly T[], start: number, end: number): T[] =>
  spans.filter((span) => span.end > start && span.start < end);

const toClip = (span: Span, start: number, end: number): Span => ({
  start: roundMs(Math.max(0, span.start - start)),
  end: roundMs(Math.min(end - start, span.end - start)),
});

/** The words that overlap a stretch of the source; one that only touches its edge doesn't. */
export const wordsInClip: <W extends Span>(words: readonly W[], start: number, end: number) => W[] = within;

/** Keeps `speaker` if it is an integer, and `speakerConf` if it lies within 0–1. */
export function speakerFields({
  speaker,
  speakerConf,
}: Pick<TranscriptWord, 'speaker' | 'speakerConf'>): Pick<TranscriptWord, 'speaker' | 'speakerConf'> {
  return {
    ...(Number.isInteger(speaker) && { speaker }),
    ...(speakerConf !== undefined && speakerConf >= 0 && speakerConf <= 1 && { speakerConf }),
  };
}

/** The words of a stretch in the time of a clip that begins with it. */
export const wordsForClip = (
  words: readonly TranscriptWord[],
  start: number,
  end: number,
  { labels = false }: { labels?: boolean } = {},
): TranscriptWord[] =>
  within(words, start, end).map((word) => ({
    text: word.text,
    ...toClip(word, start, end),
    ...punctuationOf(word),
    ...(labels && speakerFields(word)),
  }));

/** The spans of a stretch in the time of a clip that begins with it. */
export const spansForClip = (spans: readonly Span[], start: number, end: number): Span[] =>
  within(spans, start, end)
    .map((span) => toClip(span, start, end))
    .filter((span) => span.end > span.start);
