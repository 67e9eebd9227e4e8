import { CLIP_MAX_SEC, CLIP_MIN_SEC, MIN_ANALYZE_REGION_SEC } from '../../../shared/clips/clipsLimits.ts';
import { firstWhere } from '../../../shared/cuts/firstWhere.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import { roundMs, type Span, secondsBetween } from '../../../shared/records/time.ts';
import { DEFAULT_SNAP_SEC, wordEdges } from '../timeline/snapping.ts';

/** The edge that stays where it was put, while the other one gives way. */
export type Anchor = 'start' | 'end';

const rounded = (start: number, end: number): Span => ({ start: roundMs(start), end: roundMs(end) });

/** Keeps a highlight inside its recording, and between 3 seconds and 3 minutes long. */
export function clampBounds(from: number, to: number, durationSec: number, anchor: Anchor): Span {
  const length = Math.max(0, durationSec);
  if (length <= CLIP_MIN_SEC) return { start: 0, end: length };
  if (anchor === 'start') {
    const start = clamp(from, 0, length - CLIP_MIN_SEC);
    return rounded(start, clamp(to, start + CLIP_MIN_SEC, Math.min(start + CLIP_MAX_SEC, length)));
  }
  const end = clamp(to, CLIP_MIN_SEC, length);
  return rounded(clamp(from, Math.max(0, end - CLIP_MAX_SEC), end - CLIP_MIN_SEC), end);
}

/** A search range inside the recording; null for one that is too short to search. */
export function clampRegion(from: number, to: number, durationSec: number): Span | null {
  const length = Math.max(0, durationSec);
  const region = rounded(clamp(from, 0, length), clamp(to, 0, length));
  return secondsBetween(region.start, region.end) >= MIN_ANALYZE_REGION_SEC ? region : null;
}

/** The nearest start or end of a word within the radius, the later of two equally near; else the time itself. */
export function snapToWordEdge(sec: number, words: readonly Span[], radiusSec = DEFAULT_SNAP_SEC): number {
  const edges = wordEdges(words);
  const next = firstWhere(edges, (edge) => edge >= sec);
  const [before = -Infinity, after = Infinity] = [edges[next - 1], edges[next]];
  const nearest = after - sec <= sec - before ? after : before;
  return Math.abs(nearest - sec) <= radiusSec ? nearest : sec;
}

/** Why a highlight can't be split at a time; null when it can. */
export function splitRefusalReason(start: number, end: number, sec: number): string | null {
  if (!(start < sec && sec < end)) return 'The playhead must be inside the clip';
  const shorter = Math.min(secondsBetween(start, sec), secondsBetween(sec, end));
  return shorter < CLIP_MIN_SEC ? `Both halves must be at least ${CLIP_MIN_SEC} s` : null;
}
