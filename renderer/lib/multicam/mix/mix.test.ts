/*
 * Runs the mix functions on a small automatic cut, `AUTO`, and compares shots as text such as
 * `0-10:0`, for start, end and camera. Spans made by switching, moving a cut, recording or
 * carrying over go through `applyOverrides` first, so these cases check what would play and not
 * how a span is stored.
 */
import { expect, test } from 'vitest';
import { setCut } from '../../../../shared/cuts/wordEdits.ts';
import type { Shot } from '../../../../shared/records/multicam.ts';
import { EMPTY_EDITS } from '../../../../shared/records/words.ts';
import { carryMix } from './carryMix.ts';
import { episodeWords, finalCut } from './finalCut.ts';
import { finishRecording, snapPunchBack } from './liveMix.ts';
import { cleanMix, NO_MIX } from './mix.ts';
import { moveBoundary } from './moveBoundary.ts';
import { applyOverrides, holdCamera, type OverrideSpan, swapSegment } from './overrides.ts';
import { clampTrimEdge } from './trim.ts';

const shot = (start: number, end: number, camera: number): Shot => ({ start, end, camera, reason: 'auto' });
/**
 * The last two shots share camera 1 on purpose: the expected results show them joined as 10–20.
 */
const AUTO = [shot(0, 10, 0), shot(10, 11, 1), shot(11, 20, 1)];
const told = (shots: readonly Shot[]) =>
  shots.map(({ start, end, camera }) => `${start}-${end}:${camera}`).join(' ');
const span = (start: number, end: number, ...switches: [at: number, camera: number][]): OverrideSpan => ({
  ...{ id: 'a', start, end },
  switches: switches.map(([at, camera]) => ({ at, camera })),
});

// The second case lists its switches out of time order. In the last, 3 lies before the span and 8
// is its end, which no longer belongs to it.
test.each([
  ['a switch ends at the next automatic cut', [span(5, 15, [5, 2])], '0-5:0 5-10:2 10-20:1'],
  ['a switch ends at the next switch', [span(2, 8, [6, 1], [2, 2])], '0-2:0 2-6:2 6-8:1 8-10:0 10-20:1'],
  ['the later span wins', [span(0, 10, [0, 2]), span(4, 10, [4, 1])], '0-4:2 4-20:1'],
  ['a switch outside its span does nothing', [span(5, 8, [3, 2], [8, 2])], '0-10:0 10-20:1'],
])('%s', (_, spans, shots) => expect(told(applyOverrides(AUTO, spans))).toBe(shots));

/** Another cut of the same talk: many short shots, and none where the old cuts were. */
const OTHER = [0, 3, 6, 9.8, 13, 16].map((start, index, all) =>
  shot(start, all[index + 1] ?? 20, 3 + (index % 2)),
);
// `OTHER` uses cameras 3 and 4, so automatic shots stand out from held ones. In the live mix, the
// old cut at 10 ended the switch to camera 2, so 10–12 must stay automatic and the span becomes
// two.
test.each([
  ['a whole shot', [holdCamera(AUTO, 'a', { start: 0, end: 10 }, 2)], '0-10:2 10-13:4 13-16:3 16-20:4'],
  ['several shots', [holdCamera(AUTO, 'a', { start: 4, end: 18 }, 2)], '0-3:3 3-4:4 4-18:2 18-20:4'],
  [
    'a live mix that the old cut ended',
    [span(1, 19, [1, 1], [4, 2], [12, 0])],
    '0-1:3 1-4:1 4-10:2 10-12:4 12-19:0 19-20:4',
  ],
])('%s is held for as long over another cut', (_, spans, shots) => {
  // The same spans also sit in an undo step, which must be carried over too, or undoing would
  // bring back switches made for the old cut.
  const step = { snap: { overrides: spans, trimStart: null, trimEnd: null }, seq: 1, label: '' };
  const carried = carryMix({ overrides: spans, history: { past: [step], future: [] } }, AUTO, OTHER);
  expect(told(applyOverrides(OTHER, carried.overrides))).toBe(shots);
  expect(carried.history.past[0]!.snap.overrides).toEqual(carried.overrides);
});

// Switching at 12 changes the whole of 10–20, across the join at 11. At 20 there is no shot,
// because a shot's end isn't part of it.
test.each([
  [12, 2, '0-10:0 10-20:2'],
  [3, 1, '0-20:1'],
  [12, 1, 'same-camera'],
  [20, 0, 'no-shot'],
])('switching the shot at %d s to camera %d gives %s', (at, camera, outcome) => {
  const swap = swapSegment(AUTO, [], at, camera, 'a');
  expect('span' in swap ? told(applyOverrides(AUTO, [swap.span])) : swap.refused).toBe(outcome);
});

// Moving to 0.5 leaves a first shot just long enough, while 0.3 doesn't; 20 would use up the whole
// next shot.
test.each([
  [12, '0-12:0 12-20:1'],
  [0.5, '0-0.5:0 0.5-20:1'],
  [10, '0-10:0 10-20:1'],
  [0.3, 'too-short'],
  [20, 'crosses-next'],
  [-1, 'out-of-range'],
])('moving the cut at 10 s to %d gives %s', (to, outcome) => {
  const move = moveBoundary({
    auto: AUTO,
    applied: applyOverrides(AUTO, []),
    boundaryAt: 10,
    to,
    spanId: 'a',
  });
  expect('span' in move ? told(applyOverrides(AUTO, [move.span])) : move.refused).toBe(outcome);
});

test('a punch goes back to a word that has just begun, and counts even before the recording began', () => {
  // From 7.3, the word at 7.1 is 0.2 s back and within the window of 0.35 s; the one at 6.9 is 0.4
  // s back, so the press stays where it was.
  const words = [6.9, 7.1].map((start) => ({ start, end: start + 0.1 }));
  expect([snapPunchBack(7.3, words), snapPunchBack(7.3, words.slice(0, 1))]).toEqual([7.1, 7.3]);
  // The switch at 7.1 pulls the start back from 7.2, and the shortest tail of 0.5 s moves the end
  // from 7.3 to 7.6.
  const recorded = finishRecording(span(7.2, 7.2, [7.1, 2]), 7.3);
  expect(told(applyOverrides(AUTO, [recorded]))).toBe('0-7.1:0 7.1-7.6:2 7.6-10:0 10-20:1');
});

test('a trim stays inside the recording and leaves at least a second', () => {
  // An in point at 9.5 would leave half a second before the out point at 10, so it is refused; an
  // out point at 25 is moved back to the recording's end.
  expect(clampTrimEdge('in', 9.5, null, 10, 20)).toBeNull();
  expect(clampTrimEdge('out', 25, 2, null, 20)).toEqual({ start: 2, end: 20 });
});

test('the episode’s words stand where the final cut plays them', () => {
  // The words start at 1, 5, 9, 13 and 17, so a trim to 4–16 drops the first and the last.
  const words = ['before', 'one,', 'gone', 'two', 'after'].map((text, i) => ({
    text,
    start: 1 + 4 * i,
    end: 2 + 4 * i,
  }));
  const mix = { ...NO_MIX, trimStart: 4, trimEnd: 16, wordEdits: setCut(EMPTY_EDITS, [words[2]!], true) };
  const shots = finalCut({ shots: AUTO, words }, mix);
  // The length removed is measured because a cut may take more than the word's own second. “two”
  // starts 9 s after the trim start, less that length.
  const cutSec = 12 - shots.reduce((sum, { start, end }) => sum + end - start, 0);
  expect(cutSec).toBeGreaterThanOrEqual(1);
  expect(episodeWords({ shots: AUTO, words }, mix)).toEqual([
    { text: 'one', start: 1, end: 2, punctuation: ',' },
    { text: 'two', start: expect.closeTo(9 - cutSec), end: expect.closeTo(10 - cutSec) },
  ]);
});

test('a project’s mix loses only what is unusable', () => {
  // Of the overrides just this one is usable: the first switches to camera 3, but three cameras
  // end at index 2. The equal trim edges would leave nothing to play.
  const good = span(0, 5, [0, 2]);
  const raw = {
    overrides: [span(0, 5, [0, 1], [2, 3]), good, null],
    trimStart: 4,
    trimEnd: 4,
    wordEdits: { cut: 1 },
  };
  expect(cleanMix(raw, 3)).toEqual({ ...NO_MIX, overrides: [good] });
});
