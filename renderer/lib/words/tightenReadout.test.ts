/*
 * Checks the line that tells how much an export keeps and removes at each tighten level. Fixed
 * examples pin the wording and the rounding, using three words in a ten-second window. The last
 * test compares the readout with the stretches an export would really contain, over generated
 * transcripts, edits and pieces, so that the two calculations can't drift apart.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { setCut, setHidden } from '../../../shared/cuts/wordEdits.ts';
import type { TightenLevel } from '../../../shared/records/renderJob.ts';
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import { always } from '../../../tests/drivers/always.ts';
import { anyPieces } from '../../../tests/drivers/records/anyPieces.ts';
import { anyEditStep, anyTranscript } from '../../../tests/drivers/records/anyTranscript.ts';
import { exportedCut } from '../../../tests/drivers/records/exportedCut.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { fmtDuration } from '../format/fmtDuration.ts';
import { piecesPatch } from '../pieces/clipPieces.ts';
import { spansDuration } from '../pieces/pieces.ts';
import { tightenLine, tightenReadout, wordsForClipWindow } from './tightenReadout.ts';

/**
 * Only the 3 seconds between `two` and `three` make a long pause; the 0.2 seconds before `two` are
 * too short to cut.
 */
const words = frozen([
  { word: 'one', start: 11, end: 12 },
  { word: 'two', start: 12.2, end: 13 },
  { word: 'three', start: 16, end: 17 },
]);
const preview = { words };
const clip = frozen({ durationSec: 60, trim: { start: 10, end: 20 } });
const line = (clip: Parameters<typeof tightenReadout>[0], level: TightenLevel, heard = preview) =>
  tightenLine(tightenReadout(clip, heard, level)!, fmtDuration);

// At `tight`, 0.12 seconds stay on either side of speech, so 10.88–13.12 and 15.88–17.12 remain:
// 3.48 of 10 seconds, shown as 0:03 with 6.5 removed. The total is taken after word cuts, hence
// 0:09 once `two` is gone. With pieces it is their sum, 3 + 2 seconds, and the jump between them
// isn't counted as a cut.
test.each([
  ['a pause', clip, 'tight', 'Exports 0:03 of 0:10 — removes 6.5s across 1 cut.'],
  ['a pause that "off" leaves', clip, 'off', 'Exports the full 0:10 — nothing removed.'],
  [
    'only the ends',
    { ...clip, trim: { start: 10, end: 15 } },
    'gentle',
    'Exports 0:02 of 0:05 — removes 2.8s from the start and end.',
  ],
  [
    'cut words',
    { ...clip, wordEdits: setCut(EMPTY_EDITS, [{ text: 'two', start: 12.2 }], true) },
    'off',
    'Exports the full 0:09 — nothing removed.',
  ],
  [
    'pieces out of order',
    {
      ...clip,
      pieces: [
        { id: 'b', start: 15, end: 18 },
        { id: 'a', start: 11, end: 13 },
      ],
    },
    'tight',
    'Exports 0:03 of 0:05 — removes 1.8s from the start and end.',
  ],
] as const)('%s', (_, clip, level, text) => {
  expect(line(clip, level)).toBe(text);
});

// A missing preview or a clip without length gives null, while a lone `um` still gives a readout,
// in which the whole window is removed.
test('there is nothing to tell without a preview or a window, and nothing left of mere fillers', () => {
  expect(tightenReadout(clip, null, 'tight')).toBeNull();
  expect(tightenReadout({ durationSec: 0 }, preview, 'tight')).toBeNull();
  const fillers = { words: [{ word: 'um', start: 11, end: 12 }] };
  expect(line(clip, 'tight', fillers)).toBe('Exports 0:00 of 0:10 — removes 10.0s from the start and end.');
});

test('a hidden word is not captioned, but Tighten does not take it for silence', () => {
  const wordEdits = setHidden(EMPTY_EDITS, [{ text: 'two', start: 12.2 }], true);
  const cut = exportedCut({ ...clip, wordEdits }, { ...preview, status: 'ready', title: '' }, 'tight');
  // The first stretch ends at 13.12, which is 0.12 after the hidden `two`. Were that word taken
  // for silence, the stretch would end near 12.12 and cut into speech that should still be heard.
  expect(cut.stretches).toMatchObject([
    { start: 10.88, end: 13.12 },
    { start: 15.88, end: 17.12 },
  ]);
  expect(cut.words.map(({ text }) => text)).toEqual(['one', 'three']);
});

test('an export is as long as the readout says, whatever was cut, hidden, dragged and moved', () => {
  const anyLevel = fc.constantFrom<TightenLevel>('off', 'gentle', 'tight');
  const anySteps = fc.array(anyEditStep, { maxLength: 8 });
  always(
    fc.property(
      anyTranscript,
      anySteps,
      anyPieces,
      anyLevel,
      fc.boolean(),
      (said, steps, { pieces }, level, fillers) => {
        // The steps are applied one after another, each to the edits the previous one left, so
        // combinations of cuts and hidden words arise as they would in use.
        const wordEdits = steps.reduce((edits, step) => step(said, edits), EMPTY_EDITS);
        const edited = { durationSec: 30, wordEdits, ...piecesPatch({ durationSec: 30 }, pieces) };
        const heard = {
          status: 'ready' as const,
          title: '',
          words: said.map(({ text, start, end }) => ({ word: text, start, end })),
          ...(fillers && { fillerWords: true as const }),
        };
        // Without a word in its window the engine listens by itself.
        fc.pre(wordsForClipWindow(heard.words, edited.trim).length > 0);
        // Stretch lengths are sums of fractional seconds, so they are compared to six decimals and
        // not for equality.
        expect(spansDuration(exportedCut(edited, heard, level).stretches)).toBeCloseTo(
          tightenReadout(edited, heard, level)!.outSec,
          6,
        );
      },
    ),
    300,
  );
});
