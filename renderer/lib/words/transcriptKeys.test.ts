/*
 * Checks the transcript's editing keys and silence markers against one four-word transcript.
 * Selections are word indexes, edits are plain values passed from call to call, and a result of
 * null means that nothing was changed. The deleting and silence tests also check that an edit
 * never takes away the last thing that plays.
 */
import { describe, expect, test } from 'vitest';
import { setCut, setGapCut, setHidden } from '../../../shared/cuts/wordEdits.ts';
import { overrideKey } from '../../../shared/cuts/wordKeys.ts';
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import { wordsOf } from '../../../tests/drivers/records/anyTranscript.ts';
import { applyDeleteKey } from './deleteKey.ts';
import { applySilenceCue, cuesByIndex, isCuttableGap, silenceCues, toggleSilenceBefore } from './silences.ts';
import { activeIndex, extendTo, moveSelection, selectedWords, type WordSelection } from './wordSelection.ts';

/**
 * The pauses matter here: 0.2 s before "um", 0.5 s before "two" and 0.75 s before "three".
 */
const words = wordsOf(['one', 1, 1.4], ['um', 1.6, 1.8], ['two', 2.3, 2.6], ['three', 3.35, 4]);
const [one, um, two, three] = words;
const all: WordSelection = { anchor: 3, head: 0 };
const press = (key: string, shiftKey = false) => ({ key, shiftKey });

describe('selecting', () => {
  const at1 = { anchor: 1, head: 1 };
  // Columns: key, Shift, selection before, playing word, selection after. Without a selection an
  // arrow picks the playing word, or word 0 when none has begun (−1). A null result is a cleared
  // selection; undefined means that moveSelection returned null and left the key to others.
  test.each<[string, boolean, WordSelection | null, number, WordSelection | null | undefined]>([
    ['ArrowRight', false, null, 2, { anchor: 2, head: 2 }],
    ['ArrowRight', false, null, -1, { anchor: 0, head: 0 }],
    ['ArrowLeft', true, null, 2, { anchor: 2, head: 2 }],
    ['ArrowRight', true, at1, 0, { anchor: 1, head: 2 }],
    ['ArrowLeft', false, { anchor: 3, head: 0 }, 0, { anchor: 0, head: 0 }],
    ['End', true, at1, 0, { anchor: 1, head: 3 }],
    ['Home', false, at1, 0, { anchor: 0, head: 0 }],
    ['Escape', false, at1, 0, null],
    ['Escape', false, null, 0, undefined],
    ['a', false, at1, 0, undefined],
  ])('%s (Shift %s) from %j, playing %d: %j', (key, shift, selection, active, next) => {
    expect(moveSelection(press(key, shift), selection, words.length, active)?.sel).toEqual(next);
  });

  test('the playing word is the last that began', () => {
    // 1.5 lies between "one" and "um", so "one" stays the active word until "um" begins at 1.6.
    expect([0.9, 1, 1.5, 9].map((sec) => activeIndex(words, sec))).toEqual([-1, 0, 0, 3]);
    // The head is now before the anchor, yet the words still come in transcript order.
    expect(selectedWords(words, extendTo(at1, 0))).toEqual([one, um]);
    expect(moveSelection(press('Home'), null, 0, -1)).toBeNull();
  });
});

describe('deleting', () => {
  const plays = (word: { start: number }) => word.start < 2;

  test('cuts what is not struck yet, or hides it', () => {
    // "um" is struck already, so Delete cuts only "one", and a selection of "um" alone leaves
    // nothing to do.
    const edits = setHidden(EMPTY_EDITS, [um], true);
    const selection = { anchor: 0, head: 1 };
    expect(applyDeleteKey(press('Delete'), words, selection, edits)?.cut).toEqual([overrideKey(one)]);
    expect(applyDeleteKey({ key: 'Backspace', shiftKey: true }, words, selection, edits)).toMatchObject({
      cut: [],
      hidden: [overrideKey(um), overrideKey(one)],
    });
    expect(applyDeleteKey(press('Delete'), words, { anchor: 1, head: 1 }, edits)).toBeNull();
    expect(applyDeleteKey(press('x'), words, selection, edits)).toBeNull();
  });

  test('always leaves a word playing', () => {
    expect(applyDeleteKey(press('Delete'), words, all, EMPTY_EDITS)).toBeNull();
    // "one" may go because "um" still plays before second 2.
    expect(applyDeleteKey(press('Delete'), words, { anchor: 0, head: 0 }, EMPTY_EDITS, plays)).not.toBeNull();
    // This cut runs from "one" to "two" and takes "um" with it. Among the words that start before
    // 2, only "one" is left, so deleting it is refused.
    const silent = setGapCut(EMPTY_EDITS, one, two, true);
    expect(applyDeleteKey(press('Delete'), words, { anchor: 0, head: 0 }, silent, plays, true)).toBeNull();
  });
});

describe('silences', () => {
  test('long ones and cut ones get a marker', () => {
    const edits = setGapCut(EMPTY_EDITS, um, two, true);
    const cues = silenceCues(words, edits);
    // The 0.5 s silence is listed only because it is cut. The one before the first word has no
    // word in front of it and can't be cut. The 0.75 s gap shows as 0.8.
    expect(cues).toEqual([
      { index: 0, gap: 1, cut: false, canCut: false },
      { index: 2, gap: 0.5, cut: true, canCut: true },
      { index: 3, gap: 0.8, cut: false, canCut: true },
    ]);
    expect(cuesByIndex(cues).get(3)).toBe(cues[2]);
    // Counting from 0.5 leaves a lead of only 0.5 s, too short for a marker. With fillers passed
    // over, the silence before "two" runs from 1.4 to 2.3, and 0.9 s is long enough.
    expect(
      silenceCues(words, EMPTY_EDITS, { origin: 0.5, fillerWords: true }).map((cue) => cue.index),
    ).toEqual([2, 3]);
    // The last gap is 0.75 reached by subtraction, so rounding noise must not push it below the
    // limit.
    expect([0.74, 0.75, 1.35 - 0.6].map((gap) => isCuttableGap(gap))).toEqual([false, true, true]);
  });

  test('a silence is cut and brought back, across fillers when they are paired', () => {
    const cut = toggleSilenceBefore(words, EMPTY_EDITS, 2, true)!;
    // The key names "one" and "two", the words on either side once "um" is passed over.
    expect(cut.cutGaps).toEqual([`${overrideKey(one)}>${overrideKey(two)}`]);
    expect(toggleSilenceBefore(words, cut, 2, true)).toEqual(EMPTY_EDITS);
    expect(toggleSilenceBefore(words, EMPTY_EDITS, 0)).toBeNull();
  });

  test('the only thing that plays is not cut away, but may always be brought back', () => {
    // The piece lies wholly inside the silence from 2.6 to 3.35, so that silence is all that
    // plays.
    const pieces = [{ id: 'a', start: 2.75, end: 3.2 }];
    const all = setCut(EMPTY_EDITS, [three], true);
    expect(applySilenceCue(words, 3, all, pieces)).toBeNull();
    expect(applySilenceCue(words, 3, setGapCut(all, two, three, true), pieces)).toEqual(all);
  });
});
