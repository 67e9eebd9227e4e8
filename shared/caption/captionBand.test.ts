import { expect, test } from 'vitest';
import { caption0 } from '../looks/defaultLooks.ts';
import type { CaptionLook } from '../records/looks.ts';
import { captionBandPad, fullFrameForced, inkIsCut, planCaptionBand } from './captionBand.ts';

const look = (patch: Partial<CaptionLook> = {}): CaptionLook => ({ ...caption0(), ...patch });
const extent = { top: 1500, bottom: 1700 };

test('the band holds all captions, their ink, and nothing odd', () => {
  expect(planCaptionBand(extent, look(), 1080, 1920)).toEqual({ top: 1404, height: 392 });
  const low = planCaptionBand({ top: 1700.5, bottom: 1900 }, look(), 1080, 1920);
  expect(low).toEqual({ top: 1604, height: 316 });
});

test.each([
  ['an odd frame', extent, 1079],
  ['nothing measured', { top: Number.POSITIVE_INFINITY, bottom: Number.NEGATIVE_INFINITY }, 1080],
  ['captions all over the frame', { top: 50, bottom: 1900 }, 1080],
])('no band for %s', (_, measured, playW) => {
  expect(planCaptionBand(measured, look(), playW, 1920)).toBeNull();
});

test('ink outside the boxes widens the band', () => {
  const pads = [
    look(),
    look({ size: 100, karaokeStyle: 'scale' }),
    look({ size: 118, strokeOn: true, strokeWidth: 9, karaoke: false, shadow: 'lift' }),
    look({ size: 100, anim: 'blur', shadow: 'none' }),
  ].map(captionBandPad);
  expect(pads).toEqual([96, 96, 127, 96]);
});

test('ink that a cut would touch, but not at the edges of the frame', () => {
  const [width, drawn] = [64, { top: 100, height: 20 }];
  const isCut = (row: number, kept: { top: number; height: number }, frameRows = 1920) => {
    const pixels = new Uint8Array(width * drawn.height * 4);
    pixels.fill(255, (row - drawn.top) * width * 4, (row - drawn.top + 1) * width * 4);
    return inkIsCut({ pixels, width, rowBytes: width * 4 }, drawn, kept, frameRows);
  };
  const inside = { top: 104, height: 12 };
  expect([100, 105, 106, 113, 114, 119].map((row) => isCut(row, inside))).toEqual([
    true,
    true,
    false,
    false,
    true,
    true,
  ]);
  expect([100, 119].map((row) => isCut(row, drawn))).toEqual([true, true]);
  expect([100, 119].map((row) => isCut(row, { top: 60, height: 300 }))).toEqual([false, false]);
  expect(isCut(119, drawn, 120)).toBe(false);
});

test('whole frames can be asked for', () => {
  const forced = (value?: string) => fullFrameForced({ LUMVEX_OVERLAY_FULL_FRAME: value });
  expect([undefined, '', '0', '1', 'true'].map(forced)).toEqual([false, false, false, true, true]);
});
