/*
 * Checks the conversions between hex, RGB and HSV, and the reading of typed colours.
 */
import { expect, it } from 'vitest';
import { hexToRgb } from '../../../shared/looks/textStyle.ts';
import { hsv2rgb, rgb2hsv, rgbToHex, typedHex } from './colourMath.ts';

it.each(['#FF0000', '#FFE000', '#12C64A', '#00E5FF', '#3B44F0', '#B14CFF', '#FF2E9F', '#808080', '#000000'])(
  '%s survives the way through hue, saturation and value',
  (hex) => expect(rgbToHex(...hsv2rgb(...rgb2hsv(...hexToRgb(hex))))).toBe(hex),
);

// 360 / 60 is sector 6, which wraps to 0, the sector of red.
it('ends the hue bar in red again', () => expect(hsv2rgb(360, 1, 1)).toEqual([255, 0, 0]));

it('takes exactly six hex digits', () => {
  // Only the first "#" is dropped, wherever it stands.
  const typed = ['ff00aa', '#ff00aa', 'FF#00AA', '#FFF', 'GG0000'].map(typedHex);
  expect(typed).toEqual(['#FF00AA', '#FF00AA', '#FF00AA', null, null]);
});
