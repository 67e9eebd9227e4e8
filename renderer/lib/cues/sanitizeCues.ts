import { normWord } from '../../../shared/cuts/wordKeys.ts';
import { isRec } from '../../../shared/general/typeGuards.ts';
import type { Cues } from '../../../shared/records/speech.ts';
import type { AiWord } from './aiWords.ts';

type Run = Cues['falseStarts'][number];
type Words = readonly AiWord[];

const FALSE_START_MAX_WORDS = 12;
const FALSE_START_MAX_SEC = 4;
/** The largest fraction of the spoken words that may be cut. */
const AI_REMOVAL_MAX_SHARE = 0.15;
const MOMENT_MIN_GAP_SEC = 15;
/** So many leading words of a false start must come back within so many words after it. */
const RESTART_HEAD = 2;
const RESTART_WINDOW = 3;

/** Whether the speaker begins again right after the run. */
function restarts(words: Words, { from, to }: Run): boolean {
  const texts = (first: number, last: number) =>
    words
      .slice(first, last + 1)
      .map(({ w }) => normWord(w))
      .filter((text) => text !== '');
  const head = texts(from, Math.min(to, from + RESTART_HEAD - 1));
  return texts(to + 1, to + RESTART_WINDOW).some((text) => head.includes(text));
}

function keptFalseStarts(runs: readonly Run[], words: Words): Run[] {
  const budget = Math.floor(AI_REMOVAL_MAX_SHARE * words.length);
  const kept: Run[] = [];
  let gone = 0;
  for (const { from, to } of runs) {
    const length = to - from + 1;
    if (from <= (kept.at(-1)?.to ?? -1) || gone + length > budget) continue;
    kept.push({ from, to });
    gone += length;
  }
  return kept;
}

function keptMoments(places: readonly number[], words: Words): Cues['moments'] {
  const kept: Cues['moments'] = [];
  let last = Number.NEGATIVE_INFINITY;
  for (const at of places) {
    const { s } = words[at]!;
    if (s - last < MOMENT_MIN_GAP_SEC) continue;
    kept.push({ at });
    last = s;
  }
  return kept;
}

/** Keeps only the cues that are consistent with the words that were sent. */
export function sanitizeCues(answer: unknown, words: Words): Cues {
  const listOf = (field: string): Record<string, unknown>[] => {
    const list = isRec(answer) ? answer[field] : null;
    return Array.isArray(list) ? list.filter(isRec) : [];
  };
  const isPlace = (value: unknown): value is number =>
    Number.isInteger(value) && (value as number) >= 0 && (value as number) < words.length;

  const runs = listOf('falseStarts')
    .flatMap(({ from, to }) => (isPlace(from) && isPlace(to) && from <= to ? [{ from, to }] : []))
    .filter(({ from, to }) => to - from < FALSE_START_MAX_WORDS)
    .filter(({ from, to }) => words[to]!.e - words[from]!.s <= FALSE_START_MAX_SEC)
    .filter((run) => restarts(words, run))
    .sort((a, b) => a.from - b.from);
  const places = new Set(listOf('moments').flatMap(({ at }) => (isPlace(at) ? [at] : [])));
  return {
    falseStarts: keptFalseStarts(runs, words),
    moments: keptMoments(
      [...places].sort((a, b) => a - b),
      words,
    ),
  };
}
