import { expect, test } from 'vitest';
import { frozen } from '../../tests/drivers/records/frozen.ts';
import type { ReframeCrop, ReframeSegment, ReframeTimeline } from '../records/framing.ts';
import { lockTimeline } from './lockTimeline.ts';

const crop = (track: number, points: [t: number, x: number][], face?: ReframeCrop['face']): ReframeCrop => ({
  track,
  w: 606,
  h: 1080,
  keyframes: points.map(([t, x]) => ({ t, x, y: 0 })),
  ...(face && { face }),
});

const single = (start: number, end: number, ...crops: ReframeCrop[]): ReframeSegment => ({
  start,
  end,
  layout: 'single',
  crops,
});

const timeline = (...segments: ReframeSegment[]): ReframeTimeline =>
  frozen({ version: 1, width: 1920, height: 1080, speakers: { '0': { track: 0 } }, labelsSeen: 0, segments });

const heldAt = (result: ReframeTimeline): number[] =>
  result.segments.map(({ crops }) => crops[0]!.keyframes[0]!.x);

test('one person stands still at the middle of all its places, in every segment', () => {
  const followed = timeline(
    {
      ...single(
        0,
        5.00049,
        crop(0, [
          [0, 100],
          [4, 200],
        ]),
      ),
      punch: true,
      conf: 0.4,
    },
    single(5, 9, crop(1, [[5, 1900]])),
    single(9, 12, crop(0, [[9, 301]])),
  );
  const locked = lockTimeline(followed);
  expect(heldAt(locked)).toEqual([200, 1314, 200]);
  expect(locked.segments[0]).toEqual({
    ...followed.segments[0],
    crops: [
      {
        ...followed.segments[0]!.crops[0],
        keyframes: [
          { t: 0, x: 200, y: 0, w: 606, h: 1080 },
          { t: 5, x: 200, y: 0, w: 606, h: 1080 },
        ],
      },
    ],
  });
  expect(locked).toMatchObject({ speakers: followed.speakers, labelsSeen: 0 });
  expect(locked).not.toHaveProperty('source');
});

test('only what the window saw counts, unless it saw nothing', () => {
  const followed = timeline(
    single(
      0,
      20,
      crop(0, [
        [0, 100],
        [8, 500],
        [10, 600],
        [20, 900],
      ]),
    ),
  );
  expect(heldAt(lockTimeline(followed, { start: 8, end: 10 }))).toEqual([550]);
  expect(heldAt(lockTimeline(followed, { start: 11, end: 12 }))).toEqual([550]);
  expect(heldAt(lockTimeline(followed, { start: 15, end: 20 }))).toEqual([900]);
});

test('faces are held like their crops; a crop without keyframes stays as it was', () => {
  const empty = crop(2, []);
  const followed = timeline(
    single(
      0,
      4,
      crop(
        0,
        [[0, 0]],
        [
          { t: 0, x: 10, y: 20, h: 30 },
          { t: 1, x: 13, y: 21, h: 30 },
        ],
      ),
    ),
    single(4, 8, crop(0, [[4, 0]], [])),
    single(8, 9, empty),
  );
  const [first, second, third] = lockTimeline(followed).segments;
  expect(first!.crops[0]!.face).toEqual([
    { t: 0, x: 12, y: 21, h: 30 },
    { t: 4, x: 12, y: 21, h: 30 },
  ]);
  expect(second!.crops[0]!.face).toEqual([
    { t: 4, x: 12, y: 21, h: 30 },
    { t: 8, x: 12, y: 21, h: 30 },
  ]);
  expect(third!.crops[0]).toBe(empty);
});
