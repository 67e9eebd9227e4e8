/*
 * Checks which stretches of a clip each tightening level keeps. Words are padded by 0.12 s on both
 * sides before their distance is compared with the level's limit, so a silence counts as 0.24 s
 * shorter than it is.
 */
import { expect, test } from 'vitest';
import { frozen } from '../../tests/drivers/records/frozen.ts';
import type { TightenLevel } from '../records/renderJob.ts';
import { cuttableFloor, dropsFillers, planTighten } from './tighten.ts';

type Row = [word: string, start: number, end: number];
const said = (...rows: Row[]) => frozen(rows.map(([word, start, end]) => ({ word, start, end })));
const pause = (sec: number) => said(['one', 1, 2], ['two', 2 + sec, 3 + sec]);

// At the gentle limit of 1.2 s, a pause of 1.44 s just stays, while 1.5 s leaves 1.26 and is cut.
// With "Um," dropped, 0.76 s lies between the padded neighbours, over the tight limit of 0.5.
test.each<[string, ReturnType<typeof said>, TightenLevel, [number, number][]]>([
  ['gentle leaves 1.44 s whole', pause(1.44), 'gentle', [[0.88, 4.56]]],
  [
    'gentle takes all but 0.24 s of 1.5 s',
    pause(1.5),
    'gentle',
    [
      [0.88, 2.12],
      [3.38, 4.62],
    ],
  ],
  ['tight leaves 0.74 s whole', pause(0.74), 'tight', [[0.88, 3.86]]],
  [
    'an unknown level is tight',
    pause(1),
    'hard' as TightenLevel,
    [
      [0.88, 2.12],
      [2.88, 4.12],
    ],
  ],
  [
    'tight takes fillers for silence',
    said(['one', 1, 2], ['Um,', 2.4, 2.6], ['two', 3, 4]),
    'tight',
    [
      [0.88, 2.12],
      [2.88, 4.12],
    ],
  ],
  ['gentle keeps them', said(['um', 1, 2]), 'gentle', [[0.88, 2.12]]],
  ['nothing but fillers leaves nothing', said(['um', 1, 2]), 'tight', []],
  ['words beyond the end are cut off', said(['one', 9, 9.95], ['two', 12, 13]), 'tight', [[8.88, 10]]],
])('%s', (_, words, level, kept) => {
  expect(planTighten(words, 10, level)).toEqual(kept);
});

// The pause is short enough to stay, so only the cut span splits the clip. A duration of 0 gives
// no plan even with cuts.
test('cut spans go in any case; without them "off" has no plan', () => {
  const cuts = [{ start: 1.5, end: 3 }];
  expect(planTighten(pause(0.5), 5, 'off')).toBeNull();
  expect(planTighten(pause(0.5), 5, 'off', cuts)).toEqual([
    [0, 1.5],
    [3, 5],
  ]);
  expect(planTighten(pause(0.5), 5, 'tight', cuts)).toEqual([
    [0.88, 1.5],
    [3, 3.62],
  ]);
  expect(planTighten(pause(0.5), 0, 'tight', cuts)).toBeNull();
});

// An empty plan keeps nothing, whereas null means there is nothing to take out.
test('a transcript that holds fillers as words loses them at every level', () => {
  expect(planTighten(said(['um', 1, 2]), 10, 'gentle', null, true)).toEqual([]);
  expect([dropsFillers('off'), dropsFillers('gentle'), dropsFillers('tight')]).toEqual([false, false, true]);
  expect(cuttableFloor()).toBeCloseTo(0.74, 9);
});
