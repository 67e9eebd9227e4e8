import { PAD } from '../../../shared/cuts/autoSpans.ts';
import { hullOf } from '../../../shared/cuts/spans.ts';
import { keySet, without } from '../../../shared/cuts/wordEdits.ts';
import { overrideKey } from '../../../shared/cuts/wordKeys.ts';
import { placesOf } from '../../../shared/cuts/wordPlaces.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import { middleOf, roundMs, type Span } from '../../../shared/records/time.ts';
import type { TranscriptWord, WordEdits, WordKey } from '../../../shared/records/words.ts';
import { firstMasterAt, SEAM_SEC } from '../pieces/masterTime.ts';
import type { MasterSpan, PieceSource } from '../pieces/pieces.ts';

type Words = readonly TranscriptWord[];
type Pieces = readonly Piece[];
type Bounds = Omit<PieceSource, 'cuts'>;

/** A transcript that also shows what the pieces leave out. */
interface TranscriptView {
  /** The stored edits, with the struck words added to the cut ones. */
  edits: WordEdits;
  /** Words that show as cut only because they lie between pieces. */
  struck: ReadonlySet<WordKey>;
}

const NONE_STRUCK: ReadonlySet<WordKey> = new Set();
const NOISE = 1e-9;

const holds = ({ start, end }: Span, word: Span): boolean => start <= middleOf(word) && middleOf(word) <= end;
const inAny = (pieces: Pieces, word: Span): boolean => pieces.some((piece) => holds(piece, word));
const meets = (a: Span, b: Span): boolean => a.start <= b.start && b.start - a.end <= SEAM_SEC;

export const wordPlaysIn =
  (pieces: Pieces) =>
  (word: Span): boolean =>
    word.end > word.start && inAny(pieces, word);

/** When a word plays in the finished video; by its middle where its beginning was cut off. */
export function wordFinishedSec(spans: readonly MasterSpan[], word: Span): number | null {
  // Not the span that ends where the word begins: after a reorder, something else plays at its end.
  const goesOn = (span: Span) => span.end > word.start;
  return firstMasterAt(spans, word.start, goesOn) ?? firstMasterAt(spans, middleOf(word));
}

export function transcriptView(words: Words, edits: WordEdits, pieces: Pieces): TranscriptView {
  const hull = hullOf(pieces);
  const between = pieces.length < 2 ? [] : words.filter((word) => holds(hull, word) && !inAny(pieces, word));
  const struck = between.map(overrideKey).filter((key) => !keySet(edits.cut).has(key));
  if (struck.length === 0) return { edits, struck: NONE_STRUCK };
  return { edits: { ...edits, cut: [...edits.cut, ...struck] }, struck: new Set(struck) };
}

/** Grows the neighbouring pieces over words that were restored, given by index; the same list when none grew. */
export function restoreIntoPieces(
  pieces: Pieces,
  restored: readonly number[],
  words: Words,
  { minSec, maxSec }: Bounds,
): Pieces {
  const working = pieces.map((piece) => ({ ...piece }));
  const grown = new Set<Piece>();
  for (const index of restored.toSorted((a, b) => a - b)) {
    const word = words[index]!;
    if (inAny(working, word)) continue;
    const [before] = working
      // A piece that ends within the word's first half counts too: the word could never come back otherwise.
      .filter((piece) => piece.start <= word.start && piece.end <= middleOf(word) + NOISE)
      .sort((a, b) => b.end - a.end);
    const [after] = working
      .filter((piece) => piece.start >= middleOf(word) - NOISE)
      .sort((a, b) => a.start - b.start);
    if (before) {
      const end = Math.min(words[index + 1]?.start ?? maxSec, roundMs(word.end + PAD), maxSec);
      before.end = Math.max(before.end, end);
    } else if (after) {
      const start = Math.max(words[index - 1]?.end ?? minSec, roundMs(word.start - PAD), minSec);
      after.start = Math.min(after.start, start);
    }
    const piece = before ?? after;
    if (piece) grown.add(piece);
  }
  if (grown.size === 0) return pieces;

  const joined: Piece[] = [];
  working.forEach((piece, i) => {
    const last = joined.at(-1);
    // Pieces that touched before are a split that the user made, and stay apart.
    if (last && meets(last, piece) && !meets(pieces[i - 1]!, pieces[i]!))
      joined[joined.length - 1] = { ...last, end: Math.max(last.end, piece.end) };
    else joined.push(piece);
  });
  return joined;
}

/** What to store for edits that were made on a view. */
export function applyTranscriptEdit(
  view: TranscriptView,
  next: WordEdits,
  words: Words,
  pieces: Pieces,
  bounds: Bounds,
): { wordEdits: WordEdits; pieces: Pieces } {
  const hull = hullOf(pieces);
  const restored = without(view.edits.cut, keySet(next.cut))
    .flatMap((key) => placesOf(words, key))
    .filter((index) => holds(hull, words[index]!));
  return {
    wordEdits: view.struck.size === 0 ? next : { ...next, cut: without(next.cut, view.struck) },
    pieces: restoreIntoPieces(pieces, restored, words, bounds),
  };
}
