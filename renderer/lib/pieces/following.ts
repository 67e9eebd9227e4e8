import { firstWhere } from '../../../shared/cuts/firstWhere.ts';
import { roundMs, type Span } from '../../../shared/records/time.ts';
import { firstMasterAt, pieceRun, pieceSpans, SEAM_SEC, spanAt } from './masterTime.ts';
import type { MasterSpan } from './pieces.ts';

/** How far outside its piece a playing element may stray and still count as in it. */
export const PIECE_SLACK = 0.05;
/** How close to its piece's end an element counts as having reached it. */
export const PIECE_EDGE = 0.02;
/** Playing that starts this close to the end begins again from the top. */
export const RESTART_SEC = 0.05;
/** How far a paused element may sit from the playhead: one frame. */
const REST_GATE_SEC = 1 / 60;

/** Where a playing element stands on the timeline; `at` is master time. */
export interface AdvanceStep {
  kind: 'within' | 'boundary' | 'end' | 'outside';
  at: number;
}

/** A stretch of element time that the cut guard skips. */
export interface PlayJump extends Span {
  kind: 'cut' | 'join' | 'end';
  /** Where a join goes on. */
  to?: number;
}

type Spans = readonly MasterSpan[];

/** The exact start of the next span: a playhead even slightly before it would stay in the old piece. */
const masterEnd = (spans: Spans, index: number): number => {
  const { at, start, end } = spans[index]!;
  return spans[index + 1]?.at ?? roundMs(at + end - start);
};

export function pieceAdvance(
  spans: Spans,
  playhead: number,
  elementTime: number,
  total: number,
): AdvanceStep {
  const playing = spanAt(spans, playhead)?.span;
  const run = playing && pieceRun(spans, playing.piece.id);
  if (!run) return { kind: 'outside', at: playhead };
  const [from, to] = run;
  const last = spans[to - 1]!;
  const hasEnded = elementTime >= last.end - PIECE_EDGE;
  if (hasEnded && to === spans.length) return { kind: 'end', at: total };
  if (elementTime < spans[from]!.start - PIECE_SLACK || elementTime > last.end + PIECE_SLACK)
    return { kind: 'outside', at: playhead };
  const end = masterEnd(spans, to - 1);
  if (hasEnded) return end >= total - PIECE_EDGE ? { kind: 'end', at: total } : { kind: 'boundary', at: end };
  const index = firstWhere(spans, (span) => span.end > elementTime, from, to);
  const span = spans[index]!;
  return { kind: 'within', at: span.at + Math.max(0, elementTime - span.start) };
}

/** The master time of the picture on screen. */
export function elementToMaster(spans: Spans, playhead: number, elementTime: number): number {
  if (spans.length === 0) return elementTime;
  return pieceAdvance(spans, playhead, elementTime, masterEnd(spans, spans.length - 1)).at;
}

interface PieceStart {
  at: number;
  sourceSec: number;
}

/** Where playback continues after the piece at a master time. The element's time, if given, identifies the piece. */
export function nextPieceAfter(spans: Spans, masterSec: number, elementTime?: number): PieceStart | null {
  const current = spanAt(spans, masterSec)?.span;
  if (!current) return null;
  const from = spans.indexOf(current);
  const heard =
    elementTime === undefined
      ? -1
      : spans.findIndex(
          (span, i) =>
            i >= from && elementTime >= span.start - PIECE_SLACK && elementTime <= span.end + PIECE_SLACK,
        );
  const playing = spans[heard] ?? current;
  const next = spans[pieceRun(spans, playing.piece.id)![1]];
  return next ? { at: next.at, sourceSec: next.start } : null;
}

/** What the cut guard skips while a piece plays. Its end comes first: it beats a cut that begins there. */
export function playJumps(spans: Spans, pieceId: string, cuts: readonly Span[]): PlayJump[] {
  const jumps: PlayJump[] = cuts.map(({ start, end }) => ({ start, end, kind: 'cut' }));
  const run = pieceRun(spans, pieceId);
  if (!run) return jumps;
  const start = spans[run[1] - 1]!.end;
  const next = spans[run[1]];
  return [
    next
      ? { start, end: Number.POSITIVE_INFINITY, to: next.start, kind: 'join' }
      : { start, end: Number.POSITIVE_INFINITY, kind: 'end' },
    ...jumps,
  ];
}

interface Landing {
  pieceId: string;
  at: number;
}

/** Where on the timeline playback goes on after the guard skipped to source second `to`. */
export function jumpLanding(spans: Spans, pieceId: string, to: number, kind?: PlayJump['kind']): Landing {
  const run = pieceRun(spans, pieceId);
  if (!run) return { pieceId, at: 0 };
  const first = spans[run[0]]!;
  const last = spans[run[1] - 1]!;
  const next = spans[run[1]];
  const within = (id: string) => firstMasterAt(pieceSpans(spans, id), to);

  if (kind === 'join' && next) return { pieceId: next.piece.id, at: within(next.piece.id) ?? next.at };
  const here = within(pieceId);
  if (here !== null) return { pieceId, at: here };
  const there = next && Math.abs(next.start - last.end) <= SEAM_SEC ? within(next.piece.id) : null;
  if (next && there !== null) return { pieceId: next.piece.id, at: there };
  return { pieceId, at: to < first.start ? first.at : masterEnd(spans, run[1] - 1) };
}

/** Where a paused element must be moved to show the playhead's frame; null when it does already. */
export function restingSeek(spans: Spans, playhead: number, elementTime: number): number | null {
  const position = spanAt(spans, playhead);
  return position && Math.abs(elementTime - position.sourceSec) > REST_GATE_SEC ? position.sourceSec : null;
}

/**
 * Where the playhead shows the same picture after an edit. If that was cut out, it stands where the picture's piece goes
 * on after the cut.
 */
export function samePictureAt(before: Spans, playhead: number, after: Spans): number {
  const shown = spanAt(before, playhead);
  if (!shown || after.length === 0) return playhead;
  const { span, sourceSec } = shown;
  const own = pieceSpans(after, span.piece.id);
  const at = firstMasterAt(own, sourceSec) ?? firstMasterAt(after, sourceSec);
  if (at !== null) return at;
  const rest = own.length > 0 ? own : after;
  const next = rest.find(({ start }) => start > sourceSec);
  return next ? next.at : masterEnd(after, after.indexOf(rest.at(-1)!));
}
