import fc from 'fast-check';
import { applyAutoCuts, clearAutoCuts } from '../../../shared/cuts/autoCuts.ts';
import { resetCutEdges, restoreSpan, setCutEdge } from '../../../shared/cuts/cutEdges.ts';
import { cutHoles } from '../../../shared/cuts/cutHoles.ts';
import { cutAllGaps, restore, setCut, setGapCut, setHidden } from '../../../shared/cuts/wordEdits.ts';
import { gapKey, overrideKey } from '../../../shared/cuts/wordKeys.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';
import { frozen } from './frozen.ts';

type Row = [text: string, start: number, end: number];

export const wordsOf = <Rows extends Row[]>(...rows: Rows) =>
  frozen(rows.map(([text, start, end]) => ({ text, start, end }))) as { [I in keyof Rows]: TranscriptWord };

/** Words with fillers, repeats, silences of every length, and now and then two in one millisecond. */
export const anyTranscript: fc.Arbitrary<readonly TranscriptWord[]> = fc
  .array(
    fc.record({
      text: fc.constantFrom('I', 'think', 'um', 'so', 'a>b', 'very', 'Uh,'),
      gapMs: fc.oneof(fc.constant(0), fc.integer({ min: 0, max: 300 }), fc.integer({ min: 300, max: 3000 })),
      lengthMs: fc.oneof(fc.constant(0), fc.integer({ min: 20, max: 900 })),
    }),
    { minLength: 1, maxLength: 14 },
  )
  .map((rows) => {
    let ms = 0;
    return frozen(
      rows.map(({ text, gapMs, lengthMs }) => {
        const start = ms + gapMs;
        ms = start + lengthMs;
        return { text, start: start / 1000, end: ms / 1000 };
      }),
    );
  });

/** One thing that a user or automatic editing does to a transcript. */
export type EditStep = (words: readonly TranscriptWord[], edits: WordEdits) => WordEdits;

const place = fc.nat(20);

export const anyEditStep: fc.Arbitrary<EditStep> = fc
  .record({
    kind: fc.integer({ min: 0, max: 9 }),
    at: place,
    count: fc.integer({ min: 1, max: 3 }),
    on: fc.boolean(),
    fillerWords: fc.boolean(),
    sec: fc.integer({ min: 0, max: 12_000 }).map((ms) => ms / 1000),
  })
  .map(({ kind, at, count, on, fillerWords, sec }) => (words, edits) => {
    const from = at % words.length;
    const picked = words.slice(from, from + count);
    const next = words[from + 1];
    const span = { start: sec, end: sec + count };
    const holes = cutHoles(words, edits, fillerWords);
    const hole = holes[at % Math.max(1, holes.length)];
    switch (kind) {
      case 0:
      case 1:
        return setCut(edits, picked, on);
      case 2:
        return setHidden(edits, picked, on);
      case 3:
        return next ? setGapCut(edits, words[from]!, next, on) : edits;
      case 4:
        return cutAllGaps(edits, words, count / 2, fillerWords);
      case 5:
        return restore(edits, picked, words, fillerWords);
      case 6:
        return applyAutoCuts(edits, {
          words: picked.map(overrideKey),
          gaps: next ? [gapKey(words[from]!, next)] : [],
        });
      case 7:
        return clearAutoCuts(edits, words, [span]);
      case 8:
        return restoreSpan(edits, words, span, fillerWords);
      default:
        if (!hole) return edits;
        return count === 1 ? resetCutEdges(edits, hole) : setCutEdge(edits, hole, on ? 'start' : 'end', sec);
    }
  });
