import { expect, test } from 'vitest';
import { caption0 } from '../looks/defaultLooks.ts';
import type { CaptionLook } from '../records/looks.ts';
import {
  bandIsBlank,
  captionBandPad,
  captureUnit,
  fullFrameForced,
  paintBeyondBand,
  planCaptionBand,
} from './captionBand.ts';

const look = (patch: Partial<CaptionLook> = {}): CaptionLook => ({ ...caption0(), ...patch });
const extents = { top: 1500, bottom: 1700, vw: 1080, vh: 1920, dpr: 2 };

test('the band holds all captions, their ink, and nothing odd', () => {
  expect(planCaptionBand(extents, look(), 1080, 1920)).toEqual({
    band: { y: 1404, h: 392 },
    capY: 1388,
    capH: 424,
    capPx: { width: 2160, height: 848 },
  });
  const low = planCaptionBand({ ...extents, top: 1700.5, bottom: 1900 }, look(), 1080, 1920);
  expect(low).toMatchObject({ band: { y: 1604, h: 316 }, capY: 1588, capH: 332 });
});

test.each([
  ['an odd frame', extents, 1079, 1920],
  ['a page of another size', extents, 1080, 1080],
  [
    'nothing measured',
    { ...extents, top: Number.POSITIVE_INFINITY, bottom: Number.NEGATIVE_INFINITY },
    1080,
    1920,
  ],
  ['captions all over the frame', { ...extents, top: 50, bottom: 1900 }, 1080, 1920],
  ['a pixel ratio without whole rows', { ...extents, dpr: 1.0371 }, 1080, 1920],
])('no band for %s', (_, measured, playW, playH) => {
  expect(planCaptionBand(measured, look(), playW, playH)).toBeNull();
});

test('ink outside the boxes widens the band', () => {
  const pads = [
    look(),
    look({ size: 100, karaokeStyle: 'scale' }),
    look({ size: 118, strokeOn: true, strokeWidth: 9, karaoke: false, shadow: 'lift' }),
    look({ size: 100, anim: 'blur', shadow: 'none' }),
  ].map(captionBandPad);
  expect(pads).toEqual([96, 96, 127, 96]);
  expect([1, 2, 3, 1.5, 1.25, 1.75, 4 / 3, 0, Number.NaN].map(captureUnit)).toEqual([
    4,
    2,
    4,
    8,
    16,
    16,
    3,
    null,
    null,
  ]);
});

test('blank bands, and ink at their edges', () => {
  const [width, rows] = [64, 20];
  const inked = (...painted: number[]) => {
    const pixels = new Uint8Array(width * rows * 4);
    for (const row of painted) pixels.fill(255, row * width * 4, (row + 1) * width * 4);
    return pixels;
  };
  const beyond = (pixels: Uint8Array, atTop = false, atBottom = false) =>
    paintBeyondBand(pixels, width, rows, 4, 12, atTop, atBottom);
  expect([6, 13].map((row) => beyond(inked(row)))).toEqual([false, false]);
  expect([0, 5, 14, 19].map((row) => beyond(inked(row)))).toEqual([true, true, true, true]);
  expect(beyond(inked(0), true)).toBe(false);
  expect(beyond(inked(19), false, true)).toBe(false);

  const blank = (pixels: Uint8Array, frameRows: number) => bandIsBlank(pixels, width, 4, 12, 100, frameRows);
  expect(blank(inked(8), 150)).toBe(false);
  expect(blank(inked(8), 1000)).toBe(true);
  expect(blank(inked(2), 150)).toBe(true);
});

test('whole frames can be asked for', () => {
  const forced = (value?: string) => fullFrameForced({ LUMVEX_OVERLAY_FULL_FRAME: value });
  expect([undefined, '', '0', '1', 'true'].map(forced)).toEqual([false, false, false, true, true]);
});
