import { memoizeWeak } from '../general/memoizeWeak.ts';
import type { Span } from '../records/time.ts';
import type { TranscriptWord, WordEdits } from '../records/words.ts';
import { autoHoles } from './autoSpans.ts';
import { holeEdges, sameHole } from './holeEdges.ts';
import { cutWordPlaces } from './wordPlaces.ts';

export type EdgeRange = readonly [low: number, high: number];

/** A stretch of source time that doesn't play. */
export interface CutHole extends Span {
  /** The hole before its edges were dragged; it identifies the hole across recomputations. */
  auto: Readonly<Span>;
  /** The nearest words around it that aren't cut. */
  before: TranscriptWord | null;
  after: TranscriptWord | null;
  /** Where the edges may be dragged to; null: not at all. */
  startRange: EdgeRange | null;
  endRange: EdgeRange | null;
  /** A dragged edge is stored. */
  manualStart: boolean;
  manualEnd: boolean;
}

type Words = readonly TranscriptWord[];

const NO_HOLES: readonly CutHole[] = Object.freeze([]);

interface Derived {
  holes: readonly CutHole[];
  spans: readonly Readonly<Span>[];
}

function derive(words: Words, edits: WordEdits, fillerWords: boolean, last: Derived): Derived {
  const places = cutWordPlaces(words, edits);
  const edgesOf = holeEdges(words, places, edits.cutEdges);
  const holes: CutHole[] = [];
  const spans: Readonly<Span>[] = [];
  const all = autoHoles(words, edits, fillerWords, places);
  let seen = 0;
  for (const [i, auto] of all.entries()) {
    const roomTo = i + 1 < all.length ? all[i + 1]!.span.start : Number.POSITIVE_INFINITY;
    const hole = edgesOf(auto, spans.at(-1)?.end ?? 0, roomTo);
    while (seen < last.holes.length && last.holes[seen]!.auto.start < auto.span.start) seen++;
    const old = last.holes[seen];
    const isSame = !!old && sameHole(old, hole);
    holes.push(isSame ? old : hole);
    spans.push(isSame ? last.spans[seen]! : { start: hole.start, end: hole.end });
  }
  return { holes, spans };
}

const remembered = (fillerWords: boolean) =>
  memoizeWeak((words: Words) => {
    // An unchanged hole keeps its object identity, so views redraw only the holes that changed.
    let last: Derived = { holes: NO_HOLES, spans: [] };
    return memoizeWeak((edits: WordEdits) => {
      last = derive(words, edits, fillerWords, last);
      return last;
    });
  });

// Players and tracks ask for the holes every frame.
const plain = remembered(false);
const paired = remembered(true);

/** The holes that cut words and silences leave, in order, with the edges the user dragged. */
export const cutHoles = (words: Words, edits: WordEdits, fillerWords = false): readonly CutHole[] =>
  nothingCut(edits) ? NO_HOLES : (fillerWords ? paired : plain)(words)(edits).holes;

/** The source time that doesn't play: the one definition for players, timelines and exports. */
export const cutSpans = (words: Words, edits: WordEdits, fillerWords = false): readonly Span[] =>
  nothingCut(edits) ? NO_HOLES : (fillerWords ? paired : plain)(words)(edits).spans;

const nothingCut = (edits: WordEdits): boolean => edits.cut.length === 0 && !edits.cutGaps?.length;
