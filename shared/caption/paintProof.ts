import type { Box, Pixels } from '../general/box.ts';
import { clamp } from '../general/clamp.ts';

/**
 * Faint upright lines, painted with every layer, so that a capture itself proves that it is whole. A browser paints in
 * tiles and may hand out a picture in which one is still missing; that tile has no lines either.
 */

/** Page pixels between two lines: far less than the narrowest tile. */
const LINE_STEP = 60;

/** The faintest black there is. */
export const PROOF_COLOUR = '#00000001';

/** Under ink that covers more than this, a line doesn't change the pixel. */
const HALF_COVERED = 128;

/** Where the lines stand, in page pixels. Both edges have one, because the outermost tiles may be very narrow. */
export const proofColumns = (playW: number): number[] => [
  ...Array.from({ length: Math.ceil((playW - 1) / LINE_STEP) }, (_, line) => line * LINE_STEP),
  playW - 1,
];

/** Columns from `left` to `right`, widened so that they begin and end with a line: each tile that they touch has one. */
export function onProofLines(left: number, right: number, playW: number): Pick<Box, 'x' | 'width'> {
  const [first, last] = [left, right - 1].map((column) => clamp(column, 0, playW - 1) / LINE_STEP);
  const x = Math.floor(first!) * LINE_STEP;
  return { x, width: Math.min(playW, Math.ceil(last!) * LINE_STEP + 1) - x };
}

/** Takes the lines out of a captured piece that `onProofLines` has widened, in place; false when some of one is missing. */
export function eraseProof({ pixels, width, rowBytes }: Pixels, pixelRatio = 1): boolean {
  const alphas = proofColumns(width / pixelRatio).flatMap((column) =>
    Array.from({ length: pixelRatio }, (_, part) => (column * pixelRatio + part) * 4 + 3),
  );
  for (let row = 0; row < pixels.length; row += rowBytes)
    for (const offset of alphas) {
      const alpha = pixels[row + offset]!;
      if (alpha === 0) return false;
      if (alpha <= HALF_COVERED) pixels[row + offset] = alpha - 1;
    }
  return true;
}
