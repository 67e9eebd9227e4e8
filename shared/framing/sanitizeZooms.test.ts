import { expect, test } from 'vitest';
import { frozen } from '../../tests/drivers/records/frozen.ts';
import { zoomOf } from '../../tests/drivers/records/zoomOf.ts';
import { asZoom, sanitizeZooms } from './sanitizeZooms.ts';

test('a clean list comes back itself, anything else cleaned', () => {
  const clean = frozen([zoomOf(0, 2), zoomOf(2, 4)]);
  expect(sanitizeZooms(clean)).toBe(clean);
  expect(sanitizeZooms(frozen([zoomOf(5, 9), { ...zoomOf(1, 6), note: 1 }, null, zoomOf(0, 1)]))).toEqual([
    zoomOf(0, 1),
    zoomOf(1, 6),
  ]);
  expect(sanitizeZooms({ 0: zoomOf(0, 1) })).toEqual([]);
});

test.each([
  { id: '' },
  { start: -1 },
  { end: 1 },
  { end: Number.NaN },
  { scale: 1.25 },
  { ease: 'slow' },
  { origin: null },
])('a zoom with %o is none', (change) => {
  expect(asZoom({ ...zoomOf(1, 2), ...change })).toBeNull();
});
