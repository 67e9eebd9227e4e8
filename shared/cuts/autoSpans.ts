import { roundMs, type Span } from '../records/time.ts';
import type { TranscriptWord, WordEdits } from '../records/words.ts';
import { cutGapPlaces, cutWordPlaces, wordTimes } from './wordPlaces.ts';

/** The silence that stays beside a spoken word. */
export const PAD = 0.12;
/** The shortest hole that cut words make. */
const MIN_CUT = PAD;

/** How far a cut reaches into a neighbouring silence. */
const reach = (gapSec: number): number => Math.min(PAD, Math.max(0, gapSec - PAD));

/** A hole before anybody drags its edges, and the position of a word beside its start. */
export interface AutoHole {
  span: Span;
  near: number;
}

type Words = readonly TranscriptWord[];

/** The time that cut words and cut silences take out, in order and apart. */
export function autoHoles(
  words: Words,
  edits: WordEdits,
  fillerWords: boolean,
  cut = cutWordPlaces(words, edits),
): AutoHole[] {
  const runs = wordHoles(words, cut);
  const gaps = gapHoles(words, edits, fillerWords);
  const all = gaps.length > 0 ? [...runs, ...gaps] : runs;
  all.sort((a, b) => a.span.start - b.span.start);
  const merged: AutoHole[] = [];
  for (const hole of all) {
    const last = merged.at(-1)?.span;
    if (last && hole.span.start <= last.end + 1e-6) last.end = Math.max(last.end, hole.span.end);
    else merged.push(hole);
  }
  return merged;
}

export const autoSpans = (words: Words, edits: WordEdits, fillerWords = false): Span[] =>
  autoHoles(words, edits, fillerWords).map(({ span }) => span);

function wordHoles(words: Words, cut: Int32Array): AutoHole[] {
  const holes: AutoHole[] = [];
  for (let from = 0, to = 0; from < cut.length; from = ++to) {
    while (cut[to + 1] === cut[to]! + 1) to++;
    holes.push({ span: runSpan(words, cut[from]!, cut[to]!), near: cut[from]! });
  }
  return holes;
}

function runSpan(words: Words, first: number, last: number): Span {
  const { starts, ends } = wordTimes(words);
  const from = starts[first]!;
  const to = ends[last]!;
  const next = starts[last + 1];
  let start = from - reach(from - (first > 0 ? ends[first - 1]! : 0));
  let end = to + (next === undefined ? PAD : reach(next - to));
  if (end - start < MIN_CUT) {
    const middle = (start + end) / 2;
    start = middle - MIN_CUT / 2;
    end = middle + MIN_CUT / 2;
  }
  return { start: roundMs(Math.max(0, start)), end: roundMs(end) };
}

const gapHoles = (words: Words, edits: WordEdits, fillerWords: boolean): AutoHole[] =>
  cutGapPlaces(words, edits, fillerWords)
    .map(({ left, right }) => ({
      span: { start: roundMs(words[left]!.end + PAD), end: roundMs(words[right]!.start - PAD) },
      near: left,
    }))
    .filter(({ span }) => span.end > span.start);
