import { mergeSpans } from '../../../shared/cuts/spans.ts';
import { memoizeWeak } from '../../../shared/general/memoizeWeak.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import { roundMs, type Span } from '../../../shared/records/time.ts';
import type { QueueClip } from '../queue/queueClip.ts';
import { SEAM_SEC } from './masterTime.ts';
import { assembleSpans, type MasterSpan, newPieceId, type PieceSource } from './pieces.ts';

/** The fields of an Edit or Folder clip that define its pieces. */
export type PiecedClip = Pick<
  QueueClip,
  'durationSec' | 'sourceDurationSec' | 'trim' | 'keepAspect' | 'pieces'
>;

const DEFAULT_PIECE_ID = 'p0';
/** The shortest piece that is kept when a project opens. */
const MIN_RESTORED_SEC = 0.001;

const near = (a: number, b: number): boolean => Math.abs(a - b) <= SEAM_SEC;

/** A clip that was handed over with a fixed window: piece edits never change its trim. */
const isLocked = (clip: PiecedClip): clip is PiecedClip & { trim: Span } => !!clip.keepAspect && !!clip.trim;

/** How much of the source the clip may use. */
export const clipSourceSec = (clip: PiecedClip): number =>
  isLocked(clip) ? Math.max(clip.sourceDurationSec ?? 0, clip.trim.end) : clip.durationSec;

export const clipBounds = (clip: PiecedClip): Omit<PieceSource, 'cuts'> =>
  isLocked(clip)
    ? { minSec: clip.trim.start, maxSec: clip.trim.end }
    : { minSec: 0, maxSec: clipSourceSec(clip) };

export const clipWindow = (clip: PiecedClip): Span => clip.trim ?? { start: 0, end: clipSourceSec(clip) };

const defaultPieces = memoizeWeak((clip: PiecedClip): readonly Piece[] => [
  { id: DEFAULT_PIECE_ID, ...clipWindow(clip) },
]);

/** The clip's pieces in play order; the same list while the clip stays the same. */
export const clipPieces = (clip: PiecedClip): readonly Piece[] =>
  clip.pieces?.length ? clip.pieces : defaultPieces(clip);

export const clipSource = (clip: PiecedClip, cuts: readonly Span[]): PieceSource => ({
  ...clipBounds(clip),
  cuts,
});

const spansUnder = memoizeWeak((cuts: readonly Span[]) =>
  memoizeWeak((clip: PiecedClip): readonly MasterSpan[] => {
    const source = clipSource(clip, cuts);
    return assembleSpans(clipPieces(clip), () => source);
  }),
);

/** What plays of the clip. The same list for the same clip and cuts. */
export const clipSpans = (clip: PiecedClip, cuts: readonly Span[]): readonly MasterSpan[] =>
  spansUnder(cuts)(clip);

/** Whether the pieces equal the default: everything within the bounds plays. */
export function describesDefaultPiece(
  bounds: Omit<PieceSource, 'cuts'>,
  pieces: readonly Piece[] | null | undefined,
): boolean {
  const [piece, another] = pieces ?? [];
  return !piece || (!another && near(piece.start, bounds.minSec) && near(piece.end, bounds.maxSec));
}

/** Fields to store with a new piece list; an undefined one clears the field. */
interface PiecesPatch {
  pieces: readonly Piece[] | undefined;
  trim: Span | undefined;
}

export function piecesPatch(clip: PiecedClip, next: readonly Piece[] | null | undefined): PiecesPatch {
  const locked = isLocked(clip);
  if (!next || describesDefaultPiece(clipBounds(clip), next))
    return { pieces: undefined, trim: locked ? clip.trim : undefined };
  if (locked) return { pieces: next, trim: clip.trim };
  const start = Math.min(...next.map((piece) => piece.start));
  const end = Math.max(...next.map((piece) => piece.end));
  if (near(start, 0) && near(end, clipSourceSec(clip))) return { pieces: next, trim: undefined };
  // The same record for the same window: undo compares trims by identity.
  const isSame = clip.trim?.start === start && clip.trim.end === end;
  return { pieces: next, trim: isSame ? clip.trim : { start, end } };
}

/** What a project file stores of the clip's pieces. */
export function savedPieceFields(clip: PiecedClip): { pieces?: readonly Piece[] } {
  const { start, end } = clipWindow(clip);
  return describesDefaultPiece({ minSec: start, maxSec: end }, clip.pieces) ? {} : { pieces: clip.pieces };
}

/** What to lay over a clip that was read from a project file. */
export function restoredPieceFields(clip: PiecedClip): Partial<PiecesPatch> {
  if (!clip.pieces) return {};
  const { minSec, maxSec } = clipBounds(clip);
  const kept = clip.pieces
    .map((piece) => ({
      ...piece,
      start: Math.max(minSec, piece.start),
      end: Math.min(maxSec, piece.end),
    }))
    .filter((piece) => piece.end - piece.start >= MIN_RESTORED_SEC)
    .map((piece) => ({ ...piece, id: newPieceId() }));
  const patch = piecesPatch(clip, kept);
  return patch.pieces ? patch : { pieces: undefined };
}

/** Everything within the clip's window that doesn't play: the cuts, then what no piece covers. */
export function clipHoles(clip: PiecedClip, cuts: readonly Span[]): readonly Span[] {
  if (!clip.pieces?.length) return cuts;
  const window = clipWindow(clip);
  const holes: Span[] = [];
  let from = window.start;
  const leave = (until: number) => {
    if (until - from > SEAM_SEC) holes.push({ start: roundMs(from), end: roundMs(until) });
  };
  for (const [start, end] of mergeSpans(clip.pieces)) {
    leave(start);
    from = Math.max(from, end);
  }
  leave(window.end);
  return holes.length > 0 ? [...cuts, ...holes] : cuts;
}
