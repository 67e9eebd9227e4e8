import { cutSpans } from '../../../shared/cuts/cutHoles.ts';
import { type KeptSegment, subtractSpans } from '../../../shared/cuts/spans.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';

/** Stretches of source time in the order in which the finished cut plays them. */
export type KeptRanges = readonly KeptSegment[];

/** What the transcript's cuts leave of a window. */
export const keptRanges = (
  transcript: readonly TranscriptWord[],
  edits: WordEdits,
  window: Span,
  fillerWords: boolean,
): KeptRanges => subtractSpans([[window.start, window.end]], cutSpans(transcript, edits, fillerWords));

/** Every range that holds `t`, as the position in the finished cut where it plays `t`. */
function positionsOf(kept: KeptRanges, t: number): number[] {
  const positions: number[] = [];
  let played = 0;
  for (const [start, end] of kept) {
    if (start <= t && t <= end) positions.push(played + t - start);
    played += end - start;
  }
  return positions;
}

/** When the finished cut first plays a source second, or null when it doesn't. */
export const outputAt = (kept: KeptRanges, t: number): number | null => positionsOf(kept, t)[0] ?? null;

/** Where in the finished cut a zoom's edge shows: an edge inside a cut shows where the next kept range begins. */
export function edgesAt(kept: KeptRanges, t: number): number[] {
  const positions = positionsOf(kept, t);
  const isWithin = kept.some(([start]) => start < t) && kept.some(([, end]) => end >= t);
  if (positions.length > 0 || !isWithin) return positions;
  let next: number | null = null;
  let nextStart = Number.POSITIVE_INFINITY;
  let played = 0;
  for (const [start, end] of kept) {
    if (start > t && start < nextStart) {
      next = played;
      nextStart = start;
    }
    played += end - start;
  }
  return next === null ? [] : [next];
}
