import { inWindows } from '../../../shared/cuts/autoCuts.ts';
import { PAD } from '../../../shared/cuts/autoSpans.ts';
import { cutSpans } from '../../../shared/cuts/cutHoles.ts';
import { keptDuration, subtractSpans } from '../../../shared/cuts/spans.ts';
import { roundMs, type Span } from '../../../shared/records/time.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';

/** What would play for less than a frame is only a flash. */
const FRAME_SEC = 1 / 30;

type Words = readonly TranscriptWord[];

/** Shrinks a window to its words; returns it unchanged when it has none or would become too short. */
export function headTail(
  transcript: Words,
  edits: WordEdits,
  window: Span,
  { minLen = 0, fillerWords = false }: { minLen?: number; fillerWords?: boolean } = {},
): Span {
  const words = transcript.filter((word) => inWindows([window], word));
  const first = words[0];
  const last = words.at(-1);
  if (!first || !last) return window;
  let start = Math.max(window.start, roundMs(first.start - PAD));
  let end = Math.min(window.end, roundMs(last.end + 3 * PAD));

  const holes = cutSpans(transcript, edits, fillerWords);
  const head = holes.find((hole) => hole.end > start);
  if (head && head.start > start && head.start - start < FRAME_SEC && first.end > head.start)
    start = head.start;
  const tail = holes.findLast((hole) => hole.start < end);
  if (tail && tail.end < end && end - tail.end < FRAME_SEC && last.start < tail.end) end = tail.end;

  const isUnchanged = start === window.start && end === window.end;
  return isUnchanged || end - start < minLen ? window : { start, end };
}

/** How many holes an automatic edit made. */
export function newHoles(
  transcript: Words,
  before: WordEdits,
  after: WordEdits,
  fillerWords = false,
): number {
  const nameOf = ({ start, end }: Span) => `${start}-${end}`;
  const known = new Set(cutSpans(transcript, before, fillerWords).map(nameOf));
  return cutSpans(transcript, after, fillerWords).filter((hole) => !known.has(nameOf(hole))).length;
}

/** How long a window plays under its edits. */
export const outputSeconds = (
  transcript: Words,
  edits: WordEdits,
  window: Span,
  fillerWords = false,
): number =>
  keptDuration(
    subtractSpans([[window.start, window.end]], cutSpans(transcript, edits, fillerWords)),
    window.end - window.start,
  );
