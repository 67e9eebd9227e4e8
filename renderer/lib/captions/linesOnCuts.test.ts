import { expect, test } from 'vitest';
import { clipCutList } from '../../../engine/compose/plan/cutList.ts';
import { captionStates } from '../../../shared/caption/captionStates.ts';
import { captionPhrases, groupPhrases, type WordToCaption } from '../../../shared/caption/phrases.ts';
import { cutAllGaps, setCut } from '../../../shared/cuts/wordEdits.ts';
import type { CaptionPhrase } from '../../../shared/records/overlays.ts';
import type { TightenLevel } from '../../../shared/records/renderJob.ts';
import { EMPTY_EDITS, type TranscriptWord, type WordEdits } from '../../../shared/records/words.ts';
import { exportedCut } from '../../../tests/drivers/records/exportedCut.ts';
import { highlightOf } from '../../../tests/drivers/records/highlightOf.ts';
import { renderJobOf } from '../../../tests/drivers/records/renderJobOf.ts';
import { clipsJobWords } from '../clips/clipsJobWords.ts';
import { correctedWords } from '../clips/correctedWords.ts';
import { handedWords } from '../clips/handedWords.ts';
import { clipCuts } from '../pieces/clipCuts.ts';
import { clipSpans, piecesPatch } from '../pieces/clipPieces.ts';
import { assembledWords } from '../street/cut/cutWords.ts';
import type { StreetSource } from '../street/cut/records.ts';
import { NO_CORRECTIONS, playedCaptionWords } from './captionWords.ts';
import { stageCaptionWords } from './finishedCaptions.ts';

const DURATION = { durationSec: 30 };

const textsOf = (words: readonly WordToCaption[]) => groupPhrases(words).map(({ text }) => text);

/** The lines of a clip on the stage and in its export. */
function linesOf(
  said: readonly TranscriptWord[],
  cut: { wordEdits?: WordEdits; pieces?: { start: number; end: number }[] },
  tighten: TightenLevel,
) {
  const pieces = cut.pieces?.map((piece, index) => ({ id: `${index}`, ...piece }));
  const { wordEdits = EMPTY_EDITS } = cut;
  const clip = { ...DURATION, wordEdits, ...piecesPatch(DURATION, pieces) };
  const words = said.map(({ text, start, end }) => ({ word: text, start, end }));
  const preview = { status: 'ready' as const, words, title: '' };
  const spans = clipSpans(clip, clipCuts(words, wordEdits));
  return {
    stage: textsOf(stageCaptionWords(spans, { preview, edits: wordEdits, clip: null, ...NO_CORRECTIONS })),
    exported: textsOf(exportedCut(clip, preview, tighten).words),
  };
}

/** "|" is a pause of 1.5 s. */
const talk = (() => {
  let at = 0.5;
  return 'so this is the ease | or so nice and sweet | the acoustic corpus | it works | we are just saying some more words'
    .split(' ')
    .flatMap((text) => {
      at += text === '|' ? 1.5 : 0.3;
      return text === '|' ? [] : { text, start: at - 0.3, end: at };
    });
})();
const LINES = [
  'so this is the ease',
  'or so nice and sweet',
  'the acoustic corpus',
  'it works we are just saying',
  'some more words',
];
const withoutPauses = cutAllGaps(EMPTY_EDITS, talk, 0.5);

test.each([
  ['as it was said', {}, LINES],
  ['without its pauses', { wordEdits: withoutPauses }, LINES],
  [
    'with its end moved to the front',
    {
      pieces: [
        { start: talk[13]!.start - 0.1, end: 30 },
        { start: 0, end: talk[13]!.start - 0.1 },
      ],
    },
    [...LINES.slice(3), ...LINES.slice(0, 3)],
  ],
  [
    'with its middle moved to the front',
    {
      wordEdits: withoutPauses,
      pieces: [
        { start: talk[5]!.start - 0.1, end: talk[14]!.end + 0.1 },
        { start: 0, end: talk[1]!.end },
        { start: talk[15]!.start - 0.1, end: 30 },
      ],
    },
    ['or so nice and sweet', 'the acoustic corpus it works', 'so this', 'we are just saying some more words'],
  ],
])('a talk reads the same on the stage and in the export: %s', (_, cut, lines) => {
  for (const tighten of ['off', 'tight'] as const)
    expect(linesOf(talk, cut, tighten)).toEqual({ stage: lines, exported: lines });
});

test('no line runs from one sentence into the next, though captions show no full stops', () => {
  const said = talk.map((word, at) =>
    [12, 14, 18].includes(at) ? { ...word, text: `${word.text}.` } : word,
  );
  const lines = [...LINES.slice(0, 3), 'it works', 'we are just saying', 'some more words'];
  expect(linesOf(said, {}, 'off')).toEqual({ stage: lines, exported: lines });
  const { words } = handedWords({ words: said, wordEdits: EMPTY_EDITS, terms: [] }, { start: 0, end: 30 });
  const opened = words.map(({ word, ...rest }) => ({ text: word, ...rest }));
  expect(textsOf(opened)).toEqual(lines);
  const interview = { id: 'a', words: said, edits: EMPTY_EDITS } as StreetSource;
  const cut = [{ sourceId: 'a', path: '/a.mp4', start: 0, end: 30, at: 0 }];
  expect(textsOf(assembledWords(cut, [interview]))).toEqual(lines);
});

test('so does a clip of Clips, whose stage plays the recording with its pauses', () => {
  const highlight = highlightOf('a', 0, 30);
  const wordEdits = setCut(withoutPauses, talk.slice(7, 9), true);
  const transcript = { words: talk, wordEdits, terms: [] };
  const shown = playedCaptionWords(correctedWords(transcript, highlight), highlight, 'tight');
  const job = renderJobOf({ tighten: 'tight', ...clipsJobWords(transcript, highlight) });
  const exported = clipCutList(job, job.words!, highlight).words;
  expect(textsOf(exported)).toEqual(textsOf(shown));
});

test.each([
  ['within a word', 1.1, ['so', 'what', 'did', 'you change']],
  ['within a sound', 1.35, ['what did', 'you change']],
])('a clip that begins %s lights the same words on the stage and in the export', (_, start, lit) => {
  const starts = [1, 1.45, 1.6, 2, 2.3];
  const words = ['so', 'what', 'did', 'you', 'change'].map((text, at) => ({
    ...{ text, start: starts[at]!, end: starts[at]! + 0.2 },
  }));
  // "What" is heard from 1.3 s on.
  const loudness = Array.from({ length: 300 }, (_, bin) => (bin < 120 || bin >= 130 ? -20 : -60));
  const highlight = highlightOf('a', start, 2.45);
  const transcript = { words, wordEdits: EMPTY_EDITS, terms: [] };
  const shown = playedCaptionWords(correctedWords(transcript, highlight), highlight, 'off');
  const job = renderJobOf({ tighten: 'off', ...clipsJobWords(transcript, highlight) });
  const exported = clipCutList(job, job.words!, highlight).words;
  const litIn = (phrases: CaptionPhrase[]) =>
    captionStates(phrases, true).map(({ words }) =>
      words.flatMap(({ active, text }) => (active ? text : [])).join(' '),
    );
  expect([
    litIn(captionPhrases(shown, 0, loudness, [start])),
    litIn(captionPhrases(exported, 0, loudness.slice(start * 100))),
  ]).toEqual([lit, lit]);
});
