import fc from 'fast-check';
import { expect, test } from 'vitest';
import type { SpeakerEdits } from '../../../../shared/records/streetProject.ts';
import { EMPTY_SPEAKER_EDITS } from '../../../../shared/street/emptySpeakerEdits.ts';
import { always } from '../../../../tests/drivers/always.ts';
import { normaliseForced, resolveTurns, type SpeakerTurn } from './speakerTurns.ts';
import {
  assignTurn,
  endTurnAt,
  mergePerson,
  moveBoundary,
  remapSpeaker,
  splitTurnAt,
  startTurnAt,
} from './turnEdits.ts';

const WORDS = [
  { start: 0, end: 4, speaker: 0, speakerConf: 1 },
  { start: 4, end: 6, speaker: 1, speakerConf: 0.4 },
  { start: 7, end: 9, speaker: 2 },
];
const NAMED: SpeakerEdits = { ...EMPTY_SPEAKER_EDITS, map: { 0: 'ann', 1: 'bob' } };
const told = (edits: SpeakerEdits) =>
  resolveTurns(WORDS, edits)
    .map(({ start, end, person, forced }) => `${start}-${end} ${person ?? '?'}${forced ? '!' : ''}`)
    .join(', ');

type Edit = (edits: SpeakerEdits, turns: SpeakerTurn[]) => SpeakerEdits;

test.each<[string, Edit, string | null]>([
  ['a start inside a turn', (e, t) => startTurnAt(e, t, 1, 'bob'), '0-1 ann, 1-4 bob!, 4-6 bob, 7-9 ?'],
  ['a start in a pause', (e, t) => startTurnAt(e, t, 6.5, 'ann'), '0-4 ann, 4-6 bob, 6.5-7 ann!, 7-9 ?'],
  [
    'a start after the last turn',
    (e, t) => startTurnAt(e, t, 9.8, 'ann', 10),
    '0-4 ann, 4-6 bob, 7-9 ?, 9.8-10 ann!',
  ],
  ['a start with no room', (e, t) => startTurnAt(e, t, 9.9, 'ann', 10), null],
  ['a start of who talks anyway', (e, t) => startTurnAt(e, t, 0.0005, 'ann'), null],
  ['an end', (e, t) => endTurnAt(e, t, 3), '0-3 ann, 3-4 ?!, 4-6 bob, 7-9 ?'],
  ['a split', (e, t) => splitTurnAt(e, t, 2), '0-2 ann, 2-4 ann!, 4-6 bob, 7-9 ?'],
  ['a split at an edge', (e, t) => splitTurnAt(e, t, 0.1), null],
  ['a split of an unknown voice', (e, t) => splitTurnAt(e, t, 8), null],
  ['another person', (e, t) => assignTurn(e, t, t[2]!.id, 'ann'), '0-4 ann, 4-6 bob, 7-9 ann!'],
  [
    'a boundary moved too far',
    (e, t) => moveBoundary(e, t, t[0]!.id, 50),
    '0-4 ann, 4-5.8 ann!, 5.8-6 bob, 7-9 ?',
  ],
  ['a boundary moved back', (e, t) => moveBoundary(e, t, t[0]!.id, 3), '0-3 ann, 3-4 bob!, 4-6 bob, 7-9 ?'],
  ['an unknown voice made longer', (e, t) => moveBoundary(e, t, t[1]!.id, 5), null],
  ['two people who are one', (e) => mergePerson(e, 'bob', 'ann'), '0-6 ann, 7-9 ?'],
])('%s', (_, edit, expected) => {
  const edited = edit(NAMED, resolveTurns(WORDS, NAMED));
  expect(edited === NAMED ? null : told(edited)).toBe(expected);
});

test('two voices of one person are one turn, as sure as their lengths make it', () => {
  expect(resolveTurns(WORDS, remapSpeaker(NAMED, 1, 'ann'))[0]).toMatchObject({
    end: 6,
    speaker: null,
    conf: expect.closeTo(0.8),
  });
});

test('a voice whose name was taken away is remembered until it gets another', () => {
  const cleared = remapSpeaker(NAMED, 1, null);
  expect([cleared.cleared, remapSpeaker(cleared, 1, 'bob')]).toEqual([['1'], NAMED]);
});

test('a later mark cuts an earlier one, and every piece keeps an id of its own', () => {
  const marks = (
    [
      ['A', 0, 10],
      ['B', 4, 6],
      ['C', 1, 2],
      ['D', 3, 3.0005],
    ] as const
  ).map(([id, start, end]) => ({ id, start, end, person: id }));
  expect(normaliseForced(marks).map(({ id, start }) => `${id}@${start}`)).toEqual([
    'A@0',
    'C@1',
    'A:r2@2',
    'B@4',
    'A:r@6',
  ]);
});

test('whatever is edited, turns never overlap or share an id', () => {
  const step = fc.tuple(fc.nat(4), fc.nat(100), fc.nat(20), fc.constantFrom('ann', 'bob', null));
  always(
    fc.property(fc.array(step, { maxLength: 12 }), (steps) => {
      let edits = NAMED;
      for (const [kind, tenths, pick, person] of steps) {
        const turns = resolveTurns(WORDS, edits);
        const [t, id] = [tenths / 10, turns[pick % turns.length]?.id ?? ''];
        edits = [
          startTurnAt(edits, turns, t, person, 10),
          endTurnAt(edits, turns, t),
          splitTurnAt(edits, turns, t),
          assignTurn(edits, turns, id, person),
          moveBoundary(edits, turns, id, t),
        ][kind]!;
      }
      const turns = resolveTurns(WORDS, edits);
      return (
        new Set(turns.map(({ id }) => id)).size === turns.length &&
        turns.every(({ start }, at) => at === 0 || start >= turns[at - 1]!.end)
      );
    }),
  );
});
