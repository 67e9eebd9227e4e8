import { type AutoCutPlan, inWindows } from '../../../shared/cuts/autoCuts.ts';
import { cuttableFloor } from '../../../shared/cuts/tighten.ts';
import { keySet } from '../../../shared/cuts/wordEdits.ts';
import { isTransparentFiller, normWord, overrideKey } from '../../../shared/cuts/wordKeys.ts';
import { type Span, secondsBetween } from '../../../shared/records/time.ts';
import type { TranscriptWord, WordEdits, WordKey } from '../../../shared/records/words.ts';
import { settle } from './settleCuts.ts';

/** A repeat counts only when it is said again this soon. */
const REPEAT_MAX_GAP_SEC = 0.6;
/** Words that are usually repeated on purpose. */
const REPEAT_ALLOWLIST = new Set(['had', 'that', 'is', 'very', 'really', 'no', 'bye']);
const NUMBER_WORDS = new Set('zero one two three four five six seven eight nine'.split(' '));
/** Fillers shorter than this are no more than a point in time. */
const POINT_FILLER_SEC = 0.05;

type Words = readonly TranscriptWord[];

interface AutoCutInput {
  transcript: Words;
  /** With the earlier automatic cuts of the window already taken back. */
  edits: WordEdits;
  window: Span;
  /** Never proposed: the user took them back before. */
  keep?: ReadonlySet<WordKey>;
  /** The transcript holds filler words as words. */
  fillerWords?: boolean;
  /** Runs of consecutive words that the speaker abandoned and said again. */
  falseStarts?: readonly Words[];
  floor?: number;
}

/** Stutters and pauses worth taking out of a window. */
export function detectAutoCuts({
  transcript,
  edits,
  window,
  keep = new Set(),
  fillerWords = false,
  falseStarts = [],
  floor = cuttableFloor(),
}: AutoCutInput): AutoCutPlan {
  const words = transcript.filter((word) => inWindows([window], word));
  const keys = words.map(overrideKey);
  const alreadyCut = keySet(edits.cut);
  const isFillerAt = words.map((word) => isTransparentFiller(word, edits.overrides));
  const falseStartKeys = new Set(falseStarts.flat().map(overrideKey));

  const wanted = new Set<WordKey>([
    ...keys.filter((_, i) => isFillerAt[i]),
    ...repeats(
      words.filter((_, i) => !isFillerAt[i] && !alreadyCut.has(keys[i]!)),
      edits,
    ),
    ...falseStartKeys,
  ]);
  let proposed = new Set(keys.filter((key) => wanted.has(key) && !alreadyCut.has(key) && !keep.has(key)));

  for (;;) {
    const settled = settle(words, transcript, proposed, edits, fillerWords, floor);
    proposed = settled.proposed;
    // A filler without a duration is cut only when the silence around it is cut too.
    const points = keys.filter(
      (key, i) =>
        proposed.has(key) &&
        isFillerAt[i] &&
        secondsBetween(words[i]!.start, words[i]!.end) < POINT_FILLER_SEC &&
        !falseStartKeys.has(key) &&
        !settled.cutAround.some(([low, high]) => low <= i && i <= high),
    );
    if (points.length === 0) return { words: [...proposed], gaps: settled.gaps };
    for (const key of points) proposed.delete(key);
  }
}

/** Digits repeat in telephone numbers and codes. */
const isNumeral = (text: string): boolean => /\p{N}/u.test(text) || NUMBER_WORDS.has(text);

/** Finds immediate repetitions; the first occurrence is cut. */
function repeats(spoken: Words, edits: WordEdits): WordKey[] {
  const texts = spoken.map((word) => normWord(edits.overrides[overrideKey(word)] ?? word.text));
  const isRepeatable = (text: string) => text !== '' && !isNumeral(text);
  const isSoonAfter = (i: number) =>
    secondsBetween(spoken[i]!.end, spoken[i + 1]!.start) < REPEAT_MAX_GAP_SEC;
  const gone: WordKey[] = [];
  for (let i = 0; i + 1 < spoken.length; i++) {
    const [first, second, third, fourth] = texts.slice(i, i + 4) as [string, string, string?, string?];
    if (!isRepeatable(first)) continue;
    if (first === second && !REPEAT_ALLOWLIST.has(first) && isSoonAfter(i))
      gone.push(overrideKey(spoken[i]!));
    if (isRepeatable(second) && first === third && second === fourth && isSoonAfter(i + 1))
      gone.push(overrideKey(spoken[i]!), overrideKey(spoken[i + 1]!));
  }
  return gone;
}
