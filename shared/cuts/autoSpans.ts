import { roundMs, type Span } from '../records/time.ts';
import type { TranscriptWord, WordEdits } from '../records/words.ts';
import { cutGapPlaces, cutWordPlaces } from './transcriptIndex.ts';

/** The silence that stays beside a spoken word. */
export const PAD = 0.12;
/** The shortest hole that cut words make. */
export const MIN_CUT = PAD;

/** How far a cut reaches into a neighbouring silence. */
export const reach = (gapSec: number): number => Math.min(PAD, Math.max(0, gapSec - PAD));

/** The time that cut words and cut silences take out, before anybody drags an edge. */
export function autoSpans(words: readonly TranscriptWord[], edits: WordEdits, fillerWords = false): Span[] {
  const spans = [...wordSpans(words, edits), ...gapSpans(words, edits, fillerWords)];
  spans.sort((a, b) => a.start - b.start);
  const merged: Span[] = [];
  for (const span of spans) {
    const last = merged.at(-1);
    if (last && span.start <= last.end + 1e-6) last.end = Math.max(last.end, span.end);
    else merged.push(span);
  }
  return merged;
}

function* wordSpans(words: readonly TranscriptWord[], edits: WordEdits): Generator<Span> {
  const cut = cutWordPlaces(words, edits);
  for (let from = 0, to = 0; from < cut.length; from = ++to) {
    while (cut[to + 1] === cut[to]! + 1) to++;
    yield runSpan(words, cut[from]!, cut[to]!);
  }
}

function runSpan(words: readonly TranscriptWord[], first: number, last: number): Span {
  const from = words[first]!.start;
  const to = words[last]!.end;
  const next = words[last + 1];
  let start = from - reach(from - (words[first - 1]?.end ?? 0));
  let end = to + (next ? reach(next.start - to) : PAD);
  if (end - start < MIN_CUT) {
    const middle = (start + end) / 2;
    start = middle - MIN_CUT / 2;
    end = middle + MIN_CUT / 2;
  }
  return { start: roundMs(Math.max(0, start)), end: roundMs(end) };
}

function* gapSpans(
  words: readonly TranscriptWord[],
  edits: WordEdits,
  fillerWords: boolean,
): Generator<Span> {
  for (const { left, right } of cutGapPlaces(words, edits, fillerWords)) {
    const start = roundMs(words[left]!.end + PAD);
    const end = roundMs(words[right]!.start - PAD);
    if (end > start) yield { start, end };
  }
}
