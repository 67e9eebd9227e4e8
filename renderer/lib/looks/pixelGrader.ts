import { lookFillFuncs, type TransferFunc } from '../../../shared/looks/pictureLook.ts';
import type { PictureLook } from '../../../shared/records/looks.ts';

/** A lookup table of a curve from 0–1 to 0–1. */
const tableOf = (curve: (level: number) => number) =>
  Uint8ClampedArray.from({ length: 256 }, (_, level) => curve(level / 255) * 255);

function transfer(func: TransferFunc | undefined, level: number): number {
  if (!func) return level;
  if (func.type === 'linear') return level * func.slope + func.intercept;
  const [low = 0, middle = 0, high = 0] = func.tableValues.split(' ').map(Number);
  return level < 0.5 ? low + 2 * level * (middle - low) : middle + (2 * level - 1) * (high - middle);
}

/** The same grade and fill as the stage's CSS filters, for RGBA pixels, which are changed in place and made opaque. */
export function pixelGrader(look: PictureLook): (pixels: Uint8ClampedArray) => void {
  const { exposure, contrast } = look;
  const levels = tableOf((level) => (Math.min(1, level * exposure) - 0.5) * contrast + 0.5);
  const fill = lookFillFuncs(look.fill);
  // Saturation can overshoot by a whole range on either side. These tables clamp it, which saves a branch per channel.
  const [red, green, blue] = [0, 1, 2].map((channel) => {
    const filled = tableOf((level) => transfer(fill?.[channel], level));
    return Uint8Array.from({ length: 768 }, (_, at) => filled[Math.min(255, Math.max(0, at - 256))]!);
  }) as [Uint8Array, Uint8Array, Uint8Array];
  // In 1024ths, so that the loop needs only integers.
  const saturation = Math.round(look.saturation * 1024);

  return (pixels) => {
    const words = new Uint32Array(pixels.buffer, pixels.byteOffset, pixels.length / 4);
    for (let at = 0; at < words.length; at++) {
      const pixel = words[at]!;
      const r = levels[pixel & 255]!;
      const g = levels[(pixel >> 8) & 255]!;
      const b = levels[(pixel >> 16) & 255]!;
      const grey = (((218 * r + 732 * g + 74 * b) * (1024 - saturation)) >> 10) + 512 + (256 << 10);
      words[at] =
        red[(grey + r * saturation) >> 10]! |
        (green[(grey + g * saturation) >> 10]! << 8) |
        (blue[(grey + b * saturation) >> 10]! << 16) |
        0xff000000;
    }
  };
}
