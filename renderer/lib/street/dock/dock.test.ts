/*
 * Checks the lanes and the status of the Street dock against one small interview and a cut of it.
 * The interview's seconds go through the pieces into the cut's seconds, so most expected numbers
 * are a source time moved by `at - start` of its piece. The cut leaves out a second and plays
 * another stretch twice, which brings out marks that vanish and marks that show twice. The later
 * tests need no pieces: they cover drops, status texts, title lanes and the progress of the
 * hearing.
 */
import { describe, expect, test } from 'vitest';
import type { LayoutDoc, LayoutSegment } from '../../../../shared/records/framing.ts';
import { EMPTY_EDITS } from '../../../../shared/records/words.ts';
import { EMPTY_SPEAKER_EDITS } from '../../../../shared/street/emptySpeakerEdits.ts';
import type { StreetPiece, StreetSource } from '../cut/records.ts';
import { streetPct, streetRows } from '../hearingProgress.ts';
import { turnsFor } from '../turns/whoTalks.ts';
import { dropIndexIn } from './dropIndexIn.ts';
import { projectEdges, projectPins } from './frameCells.ts';
import { pieceTime } from './inPieces.ts';
import { laneMenuReasons } from './laneMenuReasons.ts';
import { streetDockState } from './streetDockState.ts';
import { streetTitleRows } from './streetTitleRows.ts';
import { turnCells, unlabelledSpans } from './turnCells.ts';

/** A named voice talks from 0 to 4, and one without a name from 5 to 9. */
const source: StreetSource = {
  id: 'a',
  path: '/a',
  name: 'a',
  durationSec: 10,
  status: 'ready',
  edits: EMPTY_EDITS,
  speakers: { ...EMPTY_SPEAKER_EDITS, map: { 0: 'ann' } },
  words: [
    { text: 'one', start: 0, end: 4, speaker: 0 },
    { text: 'two', start: 5, end: 9, speaker: 1 },
  ],
};

/** Seconds 2 to 3 are cut, and the beginning plays again at the end. */
const pieces: StreetPiece[] = [
  { sourceId: 'a', path: '/a', start: 0, end: 2, at: 0 },
  { sourceId: 'a', path: '/a', start: 3, end: 10, at: 2 },
  { sourceId: 'a', path: '/a', start: 0, end: 2, at: 9 },
];

describe('the speaker lane', () => {
  test('a turn has a cell in each piece, and a handle only where it ends before another', () => {
    const turns = new Map([['a', turnsFor(source, 'auto')]]);
    // The second piece moves everything by 2 - 3 = -1, so the first turn's rest from 3 to 4 shows
    // at 2 to 3. Only that cell has a handle: in the other pieces the turn runs on past the cut,
    // and the second turn is the last one.
    expect(turnCells(turns, pieces).map(({ start, end, edge }) => [start, end, edge])).toEqual([
      [0, 2, false],
      [2, 3, true],
      [4, 8, false],
      [9, 11, false],
    ]);
    expect(unlabelledSpans(turns, [source], pieces)).toEqual([]);
  });

  test('only an interview that was heard is shown as unlabelled', () => {
    // With no turns each piece is one span, such as 2 + 10 - 3 = 9 for the end of the second.
    expect(unlabelledSpans(new Map(), [source], pieces).map(({ end }) => end)).toEqual([2, 9, 11]);
    expect(unlabelledSpans(new Map(), [{ id: 'a', words: [] }], pieces)).toEqual([]);
  });

  const NOBODY = 'Nobody is talking here';
  // The last word ends at 9, so 9.1 is in no turn. In auto nothing is left to start there, while
  // in manual a turn can still start.
  test.each([
    ['auto', 2, null, null, null],
    ['auto', 3.9, null, null, 'Too close to the edge of this turn'],
    ['auto', 7, null, null, 'Name this voice first'],
    ['auto', 9.1, 'Nothing left to mark after this point', NOBODY, NOBODY],
    ['manual', 9.1, null, NOBODY, NOBODY],
  ] as const)('the menu in %s at %s s', (mode, sec, start, end, split) => {
    expect(laneMenuReasons(source, sec, mode)).toEqual({ start, end, split });
  });
});

test('pins and changes of shot show wherever they play, and a drag stays in their piece', () => {
  const segment = (start: number, end: number, track: number, mode: string, pins: number[]) =>
    ({
      ...{ start, end, layout: 'single' },
      regions: [{ track, mode, keyframes: pins.map((t) => ({ t })) }],
    }) as LayoutSegment;
  // The pin at 6 lies outside its own segment, the one at 2.5 falls in the cut second, and the one
  // at 5 is in an automatic region, so only the pin at 1 is left.
  const doc = {
    segments: [segment(0, 4, 0, 'manual', [1, 2.5, 6]), segment(4, 10, 1, 'auto', [5])],
  } as LayoutDoc;
  const pins = projectPins(doc, pieces, 'a');
  // Second 1 plays in the first piece and again in the last, at 9 + 1 = 10.
  expect(pins.map(({ masterSec }) => masterSec)).toEqual([1, 10]);
  expect(projectEdges(doc, pieces, 'a')).toMatchObject([{ masterSec: 3, lastSeg: 0 }]);
  // The last piece plays source 0 to 2 from 9 on: 3 is held at its start, 9.5 gives 0.5, and 20 is
  // held at its end.
  expect([3, 9.5, 20].map((masterSec) => pieceTime(pins[1]!.piece, masterSec))).toEqual([0, 0.5, 2]);
});

test.each([
  ['first', 0.5, 1],
  ['first', 1.5, 3],
  ['first', 9, 4],
  ['last', 0.5, 1],
  ['last', 1.5, 2],
  ['last', 9, 4],
])('the %s piece dropped at %s s lands at %s, past pieces that are not drawn', (id, sec, index) => {
  // Segments of the source `removed` get no block, yet they count in the list. `first` dropped at
  // 1.5 lands after `middle` and right before `last`, which is index 3 because `gone 1` and `gone
  // 2` stay in front.
  const timeline = ['gone 1', 'first', 'middle', 'gone 2', 'last'].map((name) => ({
    ...{ id: name, start: 0, end: 2 },
    sourceId: name.startsWith('gone') ? 'removed' : 'a',
  }));
  expect(dropIndexIn(timeline, [source], id, sec)).toBe(index);
});

test.each([
  [{ sourceCount: 0 }, 'Drop your interviews to see the cut.', false],
  [{ transcribing: true, durationSec: 0 }, 'Listening to the interviews…', false],
  [{ durationSec: 0 }, 'Nothing left in the cut — bring some words back.', false],
  [{ rendering: true, framing: true }, 'Making the video…', true],
  [{ framing: true }, 'Finding faces in the interviews…', true],
])('the dock with %o says %s', (facts, text, interactive) => {
  // Each case changes only the facts that it names. Two facts at once show which of them wins.
  const usual = { sourceCount: 1, transcribing: false, durationSec: 5, rendering: false, framing: false };
  const status = streetDockState({ ...usual, ...facts });
  expect([status.hint ?? status.note, status.interactive]).toEqual([text, interactive]);
});

test('with the title off the question has no lane, but the video’s title keeps its own', () => {
  const lanes = (on: boolean) =>
    streetTitleRows(' Why? ', 'We asked', 9, on).map(({ blocks }) => blocks[0]!.label);
  expect([lanes(true), lanes(false)]).toEqual([['Why?', 'We asked'], ['We asked']]);
});

const listening = { status: 'transcribing', phase: 'listen' } as const;
// A scan that isn't running counts as done, even beside an interview that is still pending. A
// ready interview without a scan leaves all three steps pending at 0.
test.each([
  [[listening, { status: 'transcribing' }], [], 'current pending pending', 0.5],
  [[listening], [{ running: true, pct: 0.4 }], 'done current current', 0.88],
  [[{ status: 'pending' }], [{ running: false }], 'pending pending done', 0.5],
  [[{ status: 'ready' }], [], 'pending pending pending', 0],
] as const)('the hearing of %o with the scans %o', (sources, scans, states, pct) => {
  expect(
    streetRows(sources, scans)
      .map(({ state }) => state)
      .join(' '),
  ).toBe(states);
  expect(streetPct(sources, scans)).toBeCloseTo(pct);
});
