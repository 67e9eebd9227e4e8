import type { WordToCaption } from '../../../shared/caption/phrases.ts';
import { type FinishedSpan, placeFinished } from '../../../shared/caption/placeFinished.ts';
import { sourceTimesOnCut, withSourceTimes } from '../../../shared/caption/sourceTimes.ts';
import { dropsFillers, planTighten } from '../../../shared/cuts/tighten.ts';
import { isFiller } from '../../../shared/cuts/wordKeys.ts';
import type { RenderJob, RenderWord, StreetJob } from '../../../shared/records/renderJob.ts';
import { inOrder, roundMs, type Span } from '../../../shared/records/time.ts';

/** A stretch of a source, in its own seconds, that plays at `at` of the output. */
export interface Stretch extends Span {
  /** Index into the job's sources. */
  source: number;
  at: number;
}

export interface CutList {
  stretches: Stretch[];
  /** Words in output seconds, as they are captioned. */
  words: (RenderWord & WordToCaption)[];
}

/** The part of the source that a clip is made from; its start is 0 of the clip's seconds. */
export function clipWindow(job: Pick<RenderJob, 'trim'>, sourceSec: number): Span {
  const { start, end } = job.trim ?? { start: 0, end: sourceSec };
  return { start: Math.max(0, start), end: Math.min(end, sourceSec) };
}

/** The clip's kept stretches in playing order, in clip seconds. */
function finishedSpans(job: RenderJob, words: readonly RenderWord[], clipSec: number): FinishedSpan[] {
  const spoken = inOrder([...words, ...(job.struckWords ?? [])]);
  const kept = planTighten(spoken, clipSec, job.tighten, job.cutSpans, job.fillerWords) ?? [[0, clipSec]];
  const pieces = job.pieces ?? [{ start: 0, end: clipSec }];
  const spans: FinishedSpan[] = [];
  let at = 0;
  for (const piece of pieces) {
    for (const [from, to] of kept) {
      const start = Math.max(from, piece.start);
      const end = Math.min(to, piece.end);
      if (end <= start) continue;
      spans.push({ piece, start, end, at });
      at += end - start;
    }
  }
  return spans;
}

/** Where a clip ends in its source if Tighten takes nothing out. */
export function untightenedEnd(job: RenderJob, window: Span): number {
  const spans = finishedSpans({ ...job, tighten: 'off' }, [], window.end - window.start);
  return window.start + Math.max(0, ...spans.map(({ end }) => end));
}

/** What plays of one clip, and when its words (in clip seconds) are heard. */
export function clipCutList(job: RenderJob, words: readonly RenderWord[], window: Span): CutList {
  const clipSec = window.end - window.start;
  const spans = finishedSpans(job, words, clipSec);
  const withoutFillers = job.fillerWords === true || dropsFillers(job.tighten);
  const said = withoutFillers ? words.filter(({ text }) => !isFiller(text)) : words;
  return {
    stretches: spans.map(({ start, end, at }) => ({
      source: 0,
      start: roundMs(window.start + start),
      end: roundMs(window.start + end),
      at,
    })),
    words: placeFinished(spans, withSourceTimes(said)).map(({ word, start, end }) => ({
      ...word,
      start,
      end,
    })),
  };
}

/** The assembled interviews; their words come in seconds of the cut already. */
export function streetCutList(job: StreetJob): CutList {
  let at = 0;
  const stretches = job.segments.map(({ source, start, end }) => {
    const stretch = { source, start, end, at };
    at += end - start;
    return stretch;
  });
  return { stretches, words: sourceTimesOnCut(job.words ?? [], stretches) };
}

export const playingSec = (stretches: readonly Stretch[]): number => {
  const last = stretches.at(-1);
  return last ? last.at + last.end - last.start : 0;
};
