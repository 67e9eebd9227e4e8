import { cutSpans } from '../../../shared/cuts/cutHoles.ts';
import { cuttableFloor } from '../../../shared/cuts/tighten.ts';
import { isGapCut, setGapCut } from '../../../shared/cuts/wordEdits.ts';
import { isTransparentFiller } from '../../../shared/cuts/wordKeys.ts';
import { cutGapPlaces, silenceEnds } from '../../../shared/cuts/wordPlaces.ts';
import { roundHalfUp } from '../../../shared/framing/rounding.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';
import { pieceLayout } from '../pieces/pieces.ts';

/** A marker before a word that follows a long or a cut silence. */
export interface SilenceCue {
  index: number;
  /** Seconds, to one decimal. */
  gap: number;
  cut: boolean;
  /** False before the first word: there is no word on the left to keep. */
  canCut: boolean;
}

/** To tenths of a second, halves upward. */
const round1 = (sec: number): number => roundHalfUp(sec * 10) / 10;

export const isCuttableGap = (gapSec: number, floor = cuttableFloor()): boolean => round1(gapSec) > floor;

type Words = readonly TranscriptWord[];

export function silenceCues(
  words: Words,
  edits: WordEdits,
  {
    floor = cuttableFloor(),
    origin = 0,
    fillerWords = false,
  }: { floor?: number; origin?: number; fillerWords?: boolean } = {},
): SilenceCue[] {
  const ends = silenceEnds(words, fillerWords, edits.overrides);
  const cutBefore = new Set(cutGapPlaces(words, edits, fillerWords).map(({ right }) => right));
  const cues: SilenceCue[] = [];
  // A plain loop: it runs over every word after each edit.
  for (let i = 0; i < ends.length; i++) {
    const index = ends[i]!;
    const gap = round1(words[index]!.start - (i > 0 ? words[ends[i - 1]!]!.end : origin));
    const cut = cutBefore.has(index);
    if (cut || gap > floor) cues.push({ index, gap, cut, canCut: i > 0 });
  }
  return cues;
}

export const cuesByIndex = (cues: readonly SilenceCue[]): Map<number, SilenceCue> =>
  new Map(cues.map((cue) => [cue.index, cue]));

/** The word on the left of the silence before a word, −1 when there is none. */
function silenceLeftIndex(
  words: Words,
  index: number,
  fillerWords = false,
  overrides: WordEdits['overrides'] = {},
): number {
  let left = index - 1;
  while (fillerWords && left >= 0 && isTransparentFiller(words[left]!, overrides)) left--;
  return left;
}

/** Cuts the silence before a word, or brings it back; null when no word stands on its left. */
export function toggleSilenceBefore(
  words: Words,
  edits: WordEdits,
  index: number,
  fillerWords = false,
): WordEdits | null {
  const left = words[silenceLeftIndex(words, index, fillerWords, edits.overrides)];
  const right = words[index];
  return left && right ? setGapCut(edits, left, right, !isGapCut(edits, left, right)) : null;
}

/** The same for a click on a marker: null also when nothing would be left to play. */
export function applySilenceCue(
  words: Words,
  index: number,
  edits: WordEdits,
  pieces: readonly Piece[] | null = null,
  fillerWords = false,
): WordEdits | null {
  const next = toggleSilenceBefore(words, edits, index, fillerWords);
  const isRestored = !!next && next.cutGaps.length < (edits.cutGaps?.length ?? 0);
  if (!next || !pieces || isRestored) return next;
  const source = { minSec: 0, maxSec: Number.POSITIVE_INFINITY, cuts: cutSpans(words, next, fillerWords) };
  return pieceLayout(pieces, () => source).length > 0 ? next : null;
}
