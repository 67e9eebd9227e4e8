/*
 * Checks the price in seconds and the reason for blocking an export, above all where the finished
 * length and the stretch to transcribe differ.
 */
import { expect, test } from 'vitest';
import type { PreviewEntry } from '../queue/previewEntry.ts';
import { exportFigures } from './exportFigures.ts';

const pieces = [
  { id: 'a', start: 0, end: 100 },
  { id: 'b', start: 300, end: 400 },
];
/**
 * The pieces add up to 200 seconds but span 400, so the finished video is within the limit of 300
 * while its stretch is not.
 */
const pieced = { durationSec: 900, trim: { start: 0, end: 400 }, pieces };
const loading: PreviewEntry = { status: 'loading', words: [], title: '' };

test.each([
  ['a whole clip', { durationSec: 120.6 }, null, true, 121, null],
  ['a moment is priced as a second', { durationSec: 0.2 }, null, true, 1, null],
  ['just five minutes', { durationSec: 300.4 }, null, true, 300, null],
  ['more than five minutes', { durationSec: 301 }, null, true, 301, 'Trim to 5 minutes or less'],
  ['short pieces far apart, with their words', pieced, null, true, 200, null],
  [
    'the same to be transcribed whole',
    pieced,
    null,
    false,
    400,
    'Pieces must fall within one 5-minute stretch',
  ],
  ['the same while words are loading', pieced, loading, false, 400, 'Loading captions…'],
])('%s', (_, clip, preview, shipsWords, quoteSec, block) => {
  // An empty list still counts as shipped words; null is what makes the engine transcribe.
  const words = shipsWords ? [] : null;
  expect(exportFigures(clip, preview, { words })).toMatchObject({ quoteSec, block });
});
