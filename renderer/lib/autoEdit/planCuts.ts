import {
  applyAutoCuts,
  clearAutoCuts,
  inWindows,
  restoredAutoKeys,
  sortedUnion,
} from '../../../shared/cuts/autoCuts.ts';
import type { Cues } from '../../../shared/records/speech.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';
import { detectAutoCuts } from '../words/detectAutoCuts.ts';

type Words = readonly TranscriptWord[];

/** What the service said about some words; its indexes count these words. */
export interface CuedWords {
  words: Words;
  /** Null: it didn't answer. */
  cues: Cues | null;
}

export const momentWordsOf = ({ words, cues }: CuedWords): Words =>
  cues?.moments.flatMap(({ at }) => words[at] ?? []) ?? [];

const falseStartsIn = (window: Span, { words, cues }: CuedWords): Words[] =>
  (cues?.falseStarts ?? [])
    .map(({ from, to }) => words.slice(from, to + 1))
    .filter((run) => run.every((word) => inWindows([window], word)));

/**
 * The cuts of one run over some windows. `cleared` are the edits without the windows' earlier automatic cuts, so that a
 * second run comes to the same result; `after` has the new ones.
 */
export function planCuts(
  transcript: Words,
  edits: WordEdits,
  targets: readonly { window: Span; cued: CuedWords }[],
  fillerWords = false,
): { cleared: WordEdits; after: WordEdits; cutsWords: boolean } {
  const windows = targets.map(({ window }) => window);
  const cleared = clearAutoCuts(edits, transcript, windows);
  const keep = new Set(restoredAutoKeys(cleared).words);
  const plans = targets.map(({ window, cued }) =>
    detectAutoCuts({
      transcript,
      edits: cleared,
      window,
      keep,
      fillerWords,
      falseStarts: falseStartsIn(window, cued),
    }),
  );
  const words = sortedUnion(plans.map((plan) => plan.words));
  const gaps = sortedUnion(plans.map((plan) => plan.gaps));
  return { cleared, after: applyAutoCuts(cleared, { words, gaps }), cutsWords: words.length > 0 };
}
