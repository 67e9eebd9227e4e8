import fc from 'fast-check';
import { expect, test } from 'vitest';
import { always } from '../../tests/drivers/always.ts';
import { anyEditStep, anyTranscript, wordsOf } from '../../tests/drivers/records/anyTranscript.ts';
import { frozen } from '../../tests/drivers/records/frozen.ts';
import { EMPTY_EDITS, type WordEdits } from '../records/words.ts';
import { applyAutoCuts, clearAutoCuts, restoredAutoKeys } from './autoCuts.ts';
import * as model from './wordEdits.ts';
import { gapKey, isFiller, overrideKey } from './wordKeys.ts';

const { setCut, setGapCut, setHidden } = model;
const words = wordsOf(['So,', 0.5, 0.8], ['um', 1.2345, 1.4], ['I', 2, 2.2], ['think', 2.2, 2.6]);
const [so, um, i, think] = words;

test('any edit leaves its inputs alone, and answers the very same record when it changes nothing', () => {
  always(
    fc.property(anyTranscript, fc.array(anyEditStep, { maxLength: 12 }), (transcript, steps) => {
      let edits: WordEdits = EMPTY_EDITS;
      for (const step of steps) {
        const next = frozen(step(transcript, edits));
        if (next !== edits) expect(next).not.toEqual(edits);
        for (const list of ['cut', 'hidden', 'cutGaps', 'autoCut', 'autoCutGaps'] as const)
          expect(new Set(next[list]).size).toBe(next[list]?.length ?? 0);
        edits = next;
      }
    }),
    400,
  );
});

test('a key holds the start in whole milliseconds, halves upward, and the text as transcribed', () => {
  expect(overrideKey(um)).toBe('1235|um');
  expect(gapKey(so, um)).toBe('500|So,>1235|um');
});

test('a word is cut or hidden, not both', () => {
  const cut = setCut(setHidden(EMPTY_EDITS, [so, i], true), [i], true);
  expect(cut).toMatchObject({ hidden: [overrideKey(so)], cut: [overrideKey(i)] });
  expect(setHidden(cut, [i], true)).toMatchObject({ hidden: [overrideKey(so), overrideKey(i)], cut: [] });
  expect(model.keptWords(words, cut)).toEqual([um, think]);
  expect(model.keptWords(words, EMPTY_EDITS)).toBe(words);
});

test('restoring a cut word restores the cut silences beside it, restoring a hidden one does not', () => {
  const gapsCut = setGapCut(setGapCut(EMPTY_EDITS, so, um, true), um, i, true);
  expect(model.restore(setCut(gapsCut, [um], true), [um], words)).toEqual(EMPTY_EDITS);
  expect(model.restore(setHidden(gapsCut, [um], true), [um], words)).toEqual(gapsCut);
});

test('with filler pairing a filler lies inside the silence around it', () => {
  expect(model.gapPairs(words, true, {})).toEqual([
    [0, 2],
    [2, 3],
  ]);
  const corrected = { [overrideKey(um)]: 'Uma' };
  expect(model.gapPairs(words, true, corrected)).toHaveLength(3);
  const cut = setCut(setGapCut(EMPTY_EDITS, so, i, true), [um], true);
  expect(model.restore(cut, [um], words, true).cutGaps).toEqual([]);
  expect(model.restore(cut, [um], words, false).cutGaps).toHaveLength(1);
});

test('a silence of just the given length is not a longer one', () => {
  const spaced = wordsOf(['a', 0, 0.36], ['b', 1.1, 1.2], ['c', 1.941, 2]);
  expect(model.cutAllGaps(EMPTY_EDITS, spaced, 0.74).cutGaps).toEqual([gapKey(spaced[1], spaced[2])]);
});

test('fillers are known without their case and punctuation', () => {
  expect(['Um,', 'HMM…', 'mmm'].map(isFiller)).toEqual([true, true, true]);
  expect(['umbrella', "um's", ''].map(isFiller)).toEqual([false, false, false]);
});

test('only cuts, hidden words and corrections count as edits', () => {
  const leftovers = { ...EMPTY_EDITS, cutEdges: { 'after:500|So,': 1 }, autoCut: [overrideKey(um)] };
  expect(model.hasEdits(leftovers)).toBe(false);
  expect(model.hasEdits({ ...EMPTY_EDITS, overrides: { [overrideKey(um)]: 'Uma' } })).toBe(true);
});

test('automatic editing never cuts again what the user took back', () => {
  const plan = { words: [overrideKey(um), overrideKey(i)], gaps: [gapKey(so, um)] };
  const automatic = applyAutoCuts(setCut(EMPTY_EDITS, [so], true), plan);
  const restored = model.restore(automatic, [um], words);
  expect(restoredAutoKeys(restored)).toEqual({ words: [overrideKey(um)], gaps: [gapKey(so, um)] });
  expect(applyAutoCuts(restored, plan)).toBe(restored);

  const elsewhere = clearAutoCuts(automatic, words, [{ start: 0, end: 1.4 }]);
  expect(elsewhere).toMatchObject({ cut: [overrideKey(so), overrideKey(i)], cutGaps: [] });
  expect(clearAutoCuts(elsewhere, words, [{ start: 0, end: 1.4 }])).toBe(elsewhere);
});

test('a gap key is found although a word holds ">"', () => {
  const odd = wordsOf(['a>1|b', 0, 0.4], ['c', 1, 1.2]);
  const automatic = applyAutoCuts(EMPTY_EDITS, { words: [], gaps: [gapKey(...odd)] });
  expect(clearAutoCuts(automatic, odd, [{ start: 0, end: 2 }]).cutGaps).toEqual([]);
});
