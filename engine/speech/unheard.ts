import type { Span } from '../../shared/records/time.ts';

/** A shorter stretch without words is a pause in the talk. */
const LONGEST_PAUSE_SEC = 15;

/** The stretches of a span that a transcript says nothing about: it may have been made for another search range. */
export function unheard(words: readonly Span[], span: Span): Span[] {
  const inside = words.filter(({ start, end }) => end > span.start && start < span.end);
  if (inside.length === 0) return [span];
  const starts = [span.start, ...inside.map(({ end }) => end)];
  return starts
    .map((start, index) => ({ start, end: inside[index]?.start ?? span.end }))
    .filter(({ start, end }) => end - start > LONGEST_PAUSE_SEC);
}
