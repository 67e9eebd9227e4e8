import { inOrder, type Span, TIME_NOISE } from '../../../shared/records/time.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';
import { momentSpan, SMOOTH_SCALE } from './momentZooms.ts';
import { edgesAt, type KeptRanges, keptRanges, outputAt } from './outputTime.ts';
import { MIN_HOLD_SEC, snapZooms } from './snapZooms.ts';

/** The least time in the finished cut between the starts of two smooth zooms. */
const EASED_MIN_GAP_SEC = 15;

export interface ZoomPlan {
  /** The owner's zooms; those of the user and those outside the window stay. */
  existing: readonly Zoom[];
  /** The source span being edited. */
  window: Span;
  transcript: readonly TranscriptWord[];
  edits: WordEdits;
  fillerWords: boolean;
  /** Words worth a closer look. */
  momentWords: readonly TranscriptWord[];
  /** What plays, in play order, where the pieces say more than the transcript's cuts. */
  kept?: KeptRanges;
  makeId?: () => string;
}

const overlaps = (a: Span, b: Span): boolean => a.start < b.end && b.start < a.end;

function newIds(existing: readonly Zoom[]): () => string {
  const taken = new Set(existing.map(({ id }) => id));
  let next = 0;
  return () => {
    while (taken.has(`auto-zoom-${next}`)) next++;
    return `auto-zoom-${next++}`;
  };
}

/** The zooms in order; the very same list when that is what the owner has. */
function settled(zooms: readonly Zoom[], existing: readonly Zoom[]): readonly Zoom[] {
  const sorted = inOrder(zooms);
  const isSame = sorted.length === existing.length && sorted.every((zoom, i) => zoom === existing[i]);
  return isSame ? existing : sorted;
}

/** The zooms of automatic editing: closer between some cuts, and easing in on moments that stand alone. */
export function generateZooms(plan: ZoomPlan): readonly Zoom[] {
  const { existing, window, transcript, edits, fillerWords, makeId = newIds(existing) } = plan;
  const zooms = existing.filter((zoom) => zoom.origin === 'user' || !overlaps(zoom, window));
  const kept = plan.kept ?? keptRanges(transcript, edits, window, fillerWords);
  if (kept.length === 0) return settled(zooms, existing);

  const isFree = (span: Span): boolean => !zooms.some((zoom) => overlaps(zoom, span));
  const easedStarts = zooms.flatMap(({ ease, start }) =>
    ease === 'smooth' ? (outputAt(kept, start) ?? []) : [],
  );
  for (const zoom of snapZooms(kept, makeId)) if (isFree(zoom)) zooms.push(zoom);
  const changes = zooms.flatMap(({ start, end }) => [...edgesAt(kept, start), ...edgesAt(kept, end)]);

  for (const word of inOrder(plan.momentWords)) {
    const { start, end } = momentSpan(transcript, word);
    const playsWhole = kept.some((range) => range[0] <= start && end <= range[1]);
    const at = outputAt(kept, start);
    if (at === null || !playsWhole || !isFree({ start, end })) continue;
    const isNear = (change: number): boolean =>
      change > at - MIN_HOLD_SEC + TIME_NOISE && change < at + end - start + MIN_HOLD_SEC - TIME_NOISE;
    if (easedStarts.some((other) => Math.abs(other - at) < EASED_MIN_GAP_SEC) || changes.some(isNear))
      continue;
    zooms.push({ id: makeId(), start, end, scale: SMOOTH_SCALE, ease: 'smooth', origin: 'auto' });
    easedStarts.push(at);
    changes.push(...edgesAt(kept, start), ...edgesAt(kept, end));
  }
  return settled(zooms, existing);
}
