import { clamp } from '../../../shared/general/clamp.ts';

/** Red, green and blue from 0 to 255; or hue in degrees, with saturation and value from 0 to 1. */
type Triple = [number, number, number];

export function hsv2rgb(h: number, s: number, v: number): Triple {
  const sector = Math.floor(h / 60);
  const f = h / 60 - sector;
  const [p, q, t] = [v * (1 - s), v * (1 - f * s), v * (1 - (1 - f) * s)];
  const sectors = [
    [v, t, p],
    [q, v, p],
    [p, v, t],
    [p, q, v],
    [t, p, v],
    [v, p, q],
  ];
  return sectors[((sector % 6) + 6) % 6]!.map((channel) => Math.round(channel * 255)) as Triple;
}

export function rgb2hsv(r: number, g: number, b: number): Triple {
  const max = Math.max(r, g, b);
  const range = max - Math.min(r, g, b);
  if (range === 0) return [0, 0, max / 255];
  const sector =
    max === r ? ((g - b) / range + 6) % 6 : max === g ? (b - r) / range + 2 : (r - g) / range + 4;
  return [sector * 60, range / max, max / 255];
}

export const rgbToHex = (...rgb: Triple): string =>
  `#${rgb.map((channel) => clamp(Math.round(channel), 0, 255).toString(16).padStart(2, '0')).join('')}`.toUpperCase();

/** The colour that a text field holds, or null when it isn't six hex digits. */
export function typedHex(text: string): string | null {
  const digits = text.replace('#', '');
  return /^[0-9a-f]{6}$/i.test(digits) ? `#${digits.toUpperCase()}` : null;
}
