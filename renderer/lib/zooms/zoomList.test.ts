/*
 * Checks the list edits of zooms on one shared fixture of three automatic zooms, with gaps from 4
 * to 6 and from 9 to 12 seconds. Identity matters as much as values: an edit that changes nothing
 * must return the list it was given, since callers compare references to tell whether anything
 * happened. The last test feeds edited lists into the owner, which compares ids to find removed
 * zooms.
 */
import { describe, expect, test } from 'vitest';
import type { Zoom } from '../../../shared/records/zooms.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { zoomOf } from '../../../tests/drivers/records/zoomOf.ts';
import {
  addZoomAt,
  addZoomRefusal,
  moveZoom,
  removeZoom,
  resizeZoom,
  setZoomStyle,
  withZooms,
  zoomsOn,
} from './zoomList.ts';

const bounds = { start: 0, end: 20 };
const zooms = frozen([zoomOf(2, 4), zoomOf(6, 9), zoomOf(12, 13)]);
const spanOf = (list: readonly Zoom[], id: string): number[] => {
  const { start, end } = list.find((zoom) => zoom.id === id)!;
  return [start, end];
};

// The neighbours leave `z6` the room from 4 to 12. At 3 seconds long, its start is clamped to 4
// through 9, so a move to 30 lands on [9, 12].
test.each([
  ['a move keeps the length', moveZoom(zooms, 'z6', 7, bounds), [7, 10]],
  ['a move stops at the zoom before', moveZoom(zooms, 'z6', 0, bounds), [4, 7]],
  ['a move stops at the zoom after', moveZoom(zooms, 'z6', 30, bounds), [9, 12]],
  ['an end stops at the next zoom', resizeZoom(zooms, 'z6', 'end', 30, bounds), [6, 12]],
  ['an end leaves half a second', resizeZoom(zooms, 'z6', 'end', 0, bounds), [6, 6.5]],
  ['a start leaves half a second', resizeZoom(zooms, 'z6', 'start', 30, bounds), [8.5, 9]],
])('%s', (_, next, span) => {
  expect(spanOf(next, 'z6')).toEqual(span);
  expect(next.map(({ origin }) => origin)).toEqual(['auto', 'user', 'auto']);
});

test('what changes nothing answers the very same list', () => {
  // Only 2 seconds are free here, less than the zoom's 3, so the move is refused rather than the
  // zoom shortened.
  const narrow = { start: 6, end: 8 };
  expect(
    [
      moveZoom(zooms, 'z6', 6, bounds),
      moveZoom(zooms, 'none', 6, bounds),
      moveZoom(zooms, 'z6', 7, narrow),
      resizeZoom(zooms, 'z6', 'end', 9, bounds),
      removeZoom(zooms, 'none'),
      setZoomStyle(zooms, 'z6', { ease: 'snap', scale: 1.2 }),
      setZoomStyle(zooms, 'none', { scale: 1.3 }),
    ].every((list) => list === zooms),
  ).toBe(true);
  expect(setZoomStyle(zooms, 'z6', { scale: 1.3 })[1]).toEqual({ ...zooms[1], scale: 1.3, origin: 'user' });
});

describe('adding at the playhead', () => {
  const add = (t: number) => addZoomAt(zooms, t, bounds, () => 'new');

  test.each([
    ['inside a zoom', 3, 'The playhead is inside a zoom'],
    ['too near to the next', 11.6, 'No room for a zoom here'],
    ['too near to the end', 19.6, 'No room for a zoom here'],
    ['before the clip', -1, 'No room for a zoom here'],
  ])('%s', (_, t, text) => {
    expect(addZoomRefusal(zooms, t, bounds)).toBe(text);
    expect(add(t)).toBeNull();
  });

  test('a zoom is as long as there is room', () => {
    // Two seconds would reach 20.3, so the end of the bounds cuts the zoom at 20.
    expect(add(18.3)!.at(-1)).toEqual(zoomOf(18.3, 20, { id: 'new', origin: 'user' }));
    // A zoom's end is exclusive: 4 is already free, although the first zoom ends there.
    expect(spanOf(add(4)!, 'new')).toEqual([4, 6]);
    // Exactly half a second is left before 12, which is just enough; from 11.6 it was refused.
    expect(add(11.5)!.map(({ id }) => id)).toEqual(['z2', 'z6', 'new', 'z12']);
  });
});

test('an owner remembers where automatic zooms were removed by hand', () => {
  const owner = frozen({ name: 'clip', zooms, autoZoomsRemoved: [{ start: 0, end: 1 }] });
  expect(withZooms(owner, removeZoom(zooms, 'z6'))).toEqual({
    name: 'clip',
    zooms: [zooms[0], zooms[2]],
    autoZoomsRemoved: [
      { start: 0, end: 1 },
      { start: 6, end: 9 },
    ],
  });
  // A moved zoom keeps its id, so it doesn't count as removed and the remembered spans stay the
  // same array.
  expect(withZooms(owner, moveZoom(zooms, 'z6', 7, bounds)).autoZoomsRemoved).toBe(owner.autoZoomsRemoved);
  expect(withZooms(owner, zooms)).toBe(owner);
  expect([zoomsOn({}), zoomsOn({ zooms: [] }), zoomsOn({ autoEdited: true }), zoomsOn(owner)]).toEqual([
    false,
    false,
    true,
    true,
  ]);
});
