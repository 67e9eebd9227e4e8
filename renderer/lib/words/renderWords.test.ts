/*
 * Checks how transcript words are turned into what an export ships. The first cases cover single
 * words: how one reads, how a correction is stored and taken back, and when a clip's words may be
 * edited. The `describe` block then runs `buildRenderWords` and `exportRenderWords` over one
 * shared set of preview words and one trim, with each case changing only part of that request.
 * Many assertions use `toBe` on purpose, because callers get the same object back when nothing
 * changed.
 */
import { describe, expect, test } from 'vitest';
import { caption0 } from '../../../shared/looks/defaultLooks.ts';
import { EMPTY_EDITS, type PreviewWord, type WordEdits } from '../../../shared/records/words.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import type { PreviewEntry } from '../queue/previewEntry.ts';
import { coverageNote, coverageState } from './coverage.ts';
import { applyOverrides, displayText, keptPreviewWords, setOverride } from './displayText.ts';
import {
  buildRenderWords,
  exportRenderWords,
  jobCaption,
  paidFits,
  type RenderWordsRequest,
} from './renderWords.ts';
import { commitCorrection } from './wordCorrector.ts';

// Only punctuation around a word goes. Signs that belong to it stay, as in `33%`, `$250` and
// `C++`, and a word of mere punctuation reads as empty text.
test.each([
  ['“Hello,”', 'Hello'],
  ["don't", "don't"],
  ['well-known.', 'well-known'],
  ['…', ''],
  ["--rockin'", "--rockin'"],
  ['हिन्दी।', 'हिन्दी'],
  ['33%,', '33%'],
  ['($250)', '$250'],
  ['20°.', '20°'],
  ['#1', '#1'],
  ['C++?', 'C++'],
])('%s reads %s', (text, shown) => {
  expect(displayText(text)).toBe(shown);
  expect(displayText(text, undefined, false)).toBe(text);
  // A correction is shown as typed, so its own exclamation mark survives the stripping.
  expect(displayText(text, 'Corrected!')).toBe('Corrected!');
});

// The key joins the start in milliseconds and the transcribed text, so 1.2 s and `teh` give
// `1200|teh`. Corrected text is trimmed before it is compared, which is why `teh ` counts as the
// word's own text and a lone space as empty.
test('a correction is kept under the transcribed word; its own text takes it back', () => {
  const word = { text: 'teh', start: 1.2 };
  const corrected = frozen(setOverride(frozen({}), word, ' the '));
  expect(corrected).toEqual({ '1200|teh': 'the' });
  expect(setOverride(corrected, word, 'teh ')).toEqual({});
  expect(setOverride(corrected, word, ' ')).toEqual({});
  const words = frozen([word, { text: 'end.', start: 2 }]);
  // `end.` has no correction, yet loses its full stop, since stripping applies to each word and
  // not just to corrected ones.
  expect(applyOverrides(words, corrected).map(({ text }) => text)).toEqual(['the', 'end']);
  expect(applyOverrides(words, {}, { strip: false })).toBe(words);
});

test('typing what a word reads already changes nothing', () => {
  const word = { text: 'teh', start: 1.2 };
  const corrected = frozen(commitCorrection(EMPTY_EDITS, word, 'the'));
  expect(commitCorrection(corrected, word, ' the')).toBe(corrected);
  expect(commitCorrection(EMPTY_EDITS, word, 'teh')).toBe(EMPTY_EDITS);
  expect(commitCorrection(corrected, word, '')).toEqual(EMPTY_EDITS);
});

// The limit is 600 seconds, with a tolerance that lets half a microsecond through but not a
// millisecond. A trim doesn't help a 900-second source, even one of 50 seconds, whereas with
// `keepAspect` the same trim is covered.
test.each([
  ['just ten minutes', { durationSec: 600 }, 'covered'],
  ['a hair more', { durationSec: 600.0000005 }, 'covered'],
  ['a millisecond more', { durationSec: 600.001 }, 'too-long'],
  ['a short trim far into the source', { durationSec: 900, trim: { start: 650, end: 700 } }, 'too-long'],
  ['the same from Clips', { durationSec: 50, trim: { start: 650, end: 700 }, keepAspect: true }, 'covered'],
  ['no length', { durationSec: Number.NaN }, 'unknown-duration'],
  ['an empty trim', { durationSec: 9, trim: { start: 4, end: 4 } }, 'unknown-duration'],
])('%s: %o is %s', (_, clip, state) => {
  expect(coverageState(clip)).toBe(state);
});

test('a clip whose words cannot be edited says why, and what becomes of earlier edits', () => {
  expect(coverageNote({ durationSec: 5 }, { hasExistingEdits: true })).toBeNull();
  expect(coverageNote({ durationSec: 601 }, { hasExistingEdits: false })).toBe(
    'Videos longer than 10 minutes can’t be word-edited yet — the transcript preview only covers the first 10:00.',
  );
  expect(coverageNote({ durationSec: Number.NaN }, { hasExistingEdits: true })).toBe(
    'This video’s length couldn’t be read, so its words can’t be edited yet. The word changes already made here will be ignored when it exports.',
  );
});

describe('an export ships', () => {
  // Against the window from 5 to 9, `One,` ends before it, `two.` straddles its start, `Three!`
  // lies inside, and `four` starts exactly at its end and so stays out.
  const previewWords: readonly PreviewWord[] = frozen([
    { word: 'One,', start: 1, end: 2 },
    { word: 'two.', start: 4.5, end: 5.5, speaker: 1, speakerConf: 7 },
    { word: 'Three!', start: 6, end: 7 },
    { word: 'four', start: 9, end: 10 },
  ]);
  const clip = { durationSec: 20, trim: { start: 5, end: 9 } };
  const edited = (change: Partial<WordEdits>): WordEdits => frozen({ ...EMPTY_EDITS, ...change });
  const ship = (change: Partial<RenderWordsRequest> = {}) =>
    buildRenderWords({ clip, previewWords, edits: undefined, ...change });
  const texts = (change: Partial<RenderWordsRequest>) => ship(change).words?.map(({ text }) => text) ?? null;
  const NOTHING = {
    words: null,
    cutSpans: null,
    reuseTranscript: false,
    captionsOff: false,
    fillerWords: false,
    struckWords: [],
  };

  // Times are shifted by the trim start and clamped: `two.` runs from 4.5 to 5.5, which would be
  // -0.5 to 0.5, and ships as 0 to 0.5. The stripped mark moves to `punctuation`.
  test('the words of its window, in its own time', () => {
    expect(ship()).toEqual({
      ...NOTHING,
      words: [
        { text: 'two', start: 0, end: 0.5, punctuation: '.', speaker: 1 },
        { text: 'Three', start: 1, end: 2, punctuation: '!' },
      ],
    });
  });

  // Edits are keyed by the transcribed text with its punctuation, hence `6000|Three!`. A paid
  // transcript must match the trim at both ends, so one ending at 8 ships nothing, and one that
  // fits keeps its punctuation without `verbatim` being set.
  test.each<[string, Partial<RenderWordsRequest>, string[] | null]>([
    ['hidden and cut words not', { edits: edited({ hidden: ['4500|two.'] }) }, ['Three']],
    ['corrections', { edits: edited({ overrides: { '6000|Three!': 'Tree' } }) }, ['two', 'Tree']],
    ['verbatim words with their punctuation', { verbatim: true }, ['two.', 'Three!']],
    ['nothing when the preview heard too little', { clip: { durationSec: 700 } }, null],
    ['nothing without words', { previewWords: [] }, null],
    ['nothing from a transcript paid for another window', { paid: { start: 5, end: 8 } }, null],
    ['the paid window verbatim', { paid: { start: 5, end: 9 } }, ['two.', 'Three!']],
  ])('%s', (_, change, expected) => {
    expect(texts(change)).toEqual(expected);
  });

  // `Three!` carries no speaker, so nothing ships until there are edits to preserve. The key `0|x`
  // matches no word but still counts as an edit. With the full list, the speaker on `two.` is
  // label enough.
  test('no words when the engine needs to hear who speaks, unless edits would be lost', () => {
    const unlabelled = { previewWords: [previewWords[2]!], needsLabels: true };
    expect(ship(unlabelled)).toEqual(NOTHING);
    expect(texts({ ...unlabelled, edits: edited({ hidden: ['0|x'] }) })).toEqual(['Three']);
    expect(texts({ needsLabels: true })).toEqual(['two', 'Three']);
  });

  // With one word cut and the other hidden, none is left to caption, so the words ship unfiltered
  // and `captionsOff` tells `jobCaption` to disable the captions. Only the cut word yields a cut
  // span.
  test('all words without captions when none is left to caption', () => {
    const edits = edited({ cut: ['6000|Three!'], hidden: ['4500|two.'] });
    const shipped = ship({ edits });
    expect(shipped).toMatchObject({ captionsOff: true, words: [{ text: 'two' }, { text: 'Three' }] });
    expect(shipped.cutSpans).toHaveLength(1);
    expect(jobCaption(caption0(), shipped).enabled).toBe(false);
    const caption = caption0();
    expect(jobCaption(caption, ship())).toBe(caption);
  });

  // Null means there are no word edits at all. Here there is one, but `One,` ends at 2, before the
  // window opens, so the list is empty instead.
  test('an empty cut list when every cut lies outside its window', () => {
    expect(ship({ edits: edited({ cut: ['1000|One,'] }) }).cutSpans).toEqual([]);
  });

  // The only word has no speaker label, so it ships only when labels aren't needed or the
  // transcript is paid for. A preview that is still loading counts as having no words, whatever
  // the framing.
  test('labels count unless framing goes along or nobody is tracked', () => {
    const preview: PreviewEntry = {
      status: 'ready',
      title: '',
      words: [previewWords[2]!],
      fillerWords: true,
    };
    const shipped = (change: object) =>
      exportRenderWords({ clip, preview, speakerTracking: true, ...change }).words !== null;
    expect(shipped({})).toBe(false);
    expect(shipped({ speakerTracking: false })).toBe(true);
    expect(shipped({ carriesFraming: true })).toBe(true);
    expect(shipped({ preview: { ...preview, paid: clip.trim } })).toBe(true);
    expect(shipped({ preview: { ...preview, status: 'loading' }, carriesFraming: true })).toBe(false);
  });

  test('the very list when no word was struck', () => {
    // The key matches no word, so filtering removes nothing and the original array comes back, not
    // an equal copy.
    expect(keptPreviewWords(previewWords, edited({ cut: ['0|x'] }))).toBe(previewWords);
    expect(keptPreviewWords(previewWords, edited({ cut: ['9000|four'] }))).toHaveLength(3);
  });
});

const piece = (start: number, end: number) => ({ id: 'p', start, end });

// Pieces are judged by the stretch from their earliest start to their latest end, here 10.5 to 14,
// which may lie anywhere within the paid window. A plain trim must match both ends to the
// millisecond: 10.0004 passes for 10, but 11 doesn't.
test.each([
  ['pieces within it', { pieces: [piece(12, 14), piece(10.5, 11)] }, true],
  ['pieces a millisecond beyond it', { pieces: [piece(12, 20.001)] }, false],
  ['its own trim', { trim: { start: 10.0004, end: 20 } }, true],
  ['a smaller trim', { trim: { start: 11, end: 20 } }, false],
  ['the whole source', {}, false],
])('a paid window serves %s: %o %s', (_, clip, fits) => {
  expect(paidFits(clip, { start: 10, end: 20 })).toBe(fits);
});
