/*
 * Checks the arithmetic behind the timeline's lanes with plain values, without rendering. Seconds
 * go in, and pixels, slices, stored zooms or written values come out. The slice and drag cases
 * share one `zoom`. The drag case replaces the host with a local list and a log of calls, and
 * compares their order.
 */
import { expect, it, vi } from 'vitest';
import type { Zoom } from '../../../shared/records/zooms.ts';
import { fmtCutTime } from '../format/fmtCutTime.ts';
import { UNDO_LABEL } from '../undo/undoLabels.ts';
import { moveZoom } from '../zooms/zoomList.ts';
import { edgeDragSec, zoomSlices } from '../zooms/zoomSlices.ts';
import { zoomDrag } from '../zooms/zoomTarget.ts';
import { placeBlocks, placeGrouped, spanBlock } from './laneBlocks.ts';
import { type SpacePress, spaceDown, spaceUp } from './spaceTap.ts';
import { trailingWriter } from './trailingWriter.ts';

it('places the blocks in view, with a label where it has room', () => {
  const blocks = [
    [0, 9],
    [10, 66],
    [70, 127],
    [130, 130.5],
    [201, 300],
  ].map(([start, end]) => spanBlock('', start!, end!, ''));
  // A second is a pixel and the view starts at 10, so 70 to 127 lands at 60 with a width of 57.
  // That has room for a label, 56 hasn't, and half a pixel is widened to 2.
  const placed = placeBlocks(blocks, { pxPerSec: 1, offsetSec: 10 }, { from: 10, to: 200 });
  expect(placed.map(({ left, width, showLabel }) => [left, width, showLabel])).toEqual([
    [0, 56, false],
    [60, 57, true],
    [120, 2, false],
  ]);
});

it('draws a crowded lane with few elements that still hold every block', () => {
  const blocks = Array.from({ length: 7000 }, (_, i) => spanBlock(String(i), i * 2, i * 2 + 2, ''));
  const placed = placeGrouped(blocks, { pxPerSec: 0.1, offsetSec: 0 }, { from: 0, to: 14_000 });
  expect(placed.length).toBeLessThan(60);
  expect(placed.flatMap(({ block, group }) => group ?? block)).toEqual(blocks);
});

const zoom: Zoom = { id: 'z', start: 1, end: 8, scale: 1.2, ease: 'snap', origin: 'auto' };

it('draws a zoom once for each stretch that plays, with its edges where the source has them', () => {
  const slices = zoomSlices(
    [zoom],
    [
      { at: 0, start: 5, end: 7 },
      { at: 2, start: 0, end: 3 },
    ],
  );
  // The first slice plays source 5 to 7, later in the source than the second, so it holds the end
  // although 8 itself isn't played.
  expect(slices.map(({ start, end, holdsStart, holdsEnd }) => [start, end, holdsStart, holdsEnd])).toEqual([
    [0, 2, false, true],
    [3, 5, true, false],
  ]);
  // Without travel the stored end of 8 stays. Half a second counts from the visible edge: 7 + 0.5.
  expect([0, 0.5].map((travelSec) => edgeDragSec(slices[0]!, 'end', travelSec))).toEqual([8, 7.5]);
  expect(zoomSlices([zoom], [{ at: 0, start: 8, end: 20 }])).toEqual([]);
});

it.each<[string, boolean, number[], 'end' | 'cancel', string]>([
  ['held, it is stored once', true, [2, 2, 3], 'end', 'hold 2, hold 3, hold none, step 1 to 3'],
  [
    'live, its step remembers the state before',
    false,
    [2, 3],
    'end',
    'write 2, write 3, write 1, step 1 to 3',
  ],
  ['back where it began, it makes no step', false, [2, 1], 'end', 'write 2, write 1'],
  ['cancelled, it is taken back', false, [2], 'cancel', 'write 2, write 1'],
])('a zoom’s drag: %s', (_, isHeld, moves, ending, expected) => {
  let stored: readonly Zoom[] = [zoom];
  const calls: string[] = [];
  const bounds = () => ({ start: 0, end: 20 });
  const drag = zoomDrag(
    {
      zooms: () => stored,
      bounds,
      // Has to change `stored`, because `edit` reads the step's old start from it: without the
      // write back to 1, a live drag would log 3 to 3.
      write(next) {
        stored = next;
        calls.push(`write ${next[0]!.start}`);
      },
      edit: (next) => calls.push(`step ${stored[0]!.start} to ${next[0]!.start}`),
    },
    UNDO_LABEL.zoomMove,
    (zooms, sec) => moveZoom(zooms, 'z', sec, bounds()),
    'z',
    isHeld ? (zooms) => calls.push(`hold ${zooms?.[0]?.start ?? 'none'}`) : undefined,
  );
  for (const sec of moves) drag.move(sec);
  drag[ending]();
  expect(calls.join(', ')).toBe(expected);
});

it('tells a tap of Space from a hold', () => {
  const pressed = spaceDown(null, 0, false) as SpacePress;
  // A repeat keeps the time of the first press: 250 is counted from 0, not from 200.
  const repeated = spaceDown(pressed, 200, true);
  expect([
    spaceUp(repeated, 249),
    spaceUp(repeated, 250),
    spaceUp({ ...pressed, panned: true }, 9),
    spaceUp(null, 9),
  ]).toEqual([true, false, false, false]);
});

it('writes the last value of an interval, or a flushed one at once', () => {
  vi.useFakeTimers();
  const written: number[] = [];
  const writer = trailingWriter((value: number) => written.push(value), 100);
  for (const value of [1, 2, 3, 4, 5]) {
    writer.push(value);
    vi.advanceTimersByTime(30);
  }
  // The interval that began at 0 ended at 100 with 4 as its latest value. The flushed 6 replaces
  // the 5 pushed at 120.
  writer.flush(6);
  vi.runAllTimers();
  vi.useRealTimers();
  expect(written).toEqual([4, 6]);
});

it('writes a cut’s time to the hundredth', () => {
  // 59.999 carries into the minute, an hour stays 60 minutes, and a negative time shows as zero.
  expect([75.456, 59.999, 3600, -1].map(fmtCutTime)).toEqual(['1:15.46', '1:00.00', '60:00.00', '0:00.00']);
});
