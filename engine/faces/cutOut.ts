import type { Frame } from './frame.ts';

/** A part of a frame as a model sees it. */
export interface View {
  /** Its centre in the frame. */
  x: number;
  y: number;
  angle: number;
  /** Frame pixels for each of the view's own. */
  step: number;
  width: number;
  height: number;
}

/** Where a point of the view lies in the frame. */
export function inFrame(view: View, column: number, row: number): { x: number; y: number } {
  const [across, down] = [(column - view.width / 2) * view.step, (row - view.height / 2) * view.step];
  const [cos, sin] = [Math.cos(view.angle), Math.sin(view.angle)];
  return { x: view.x + across * cos - down * sin, y: view.y + across * sin + down * cos };
}

/** Kept for each size: a new array for every picture would cost more than filling it. */
const buffers = new Map<number, Float32Array>();

/**
 * The view as planes of red, green and blue, from `black` to `white`; black outside the frame. The array is used
 * again by the next call.
 */
export function cutOut(frame: Frame, view: View, black: number, white: number): Float32Array {
  const { width, height, data } = frame;
  const area = view.width * view.height;
  const out = buffers.get(area) ?? new Float32Array(area * 3);
  buffers.set(area, out);
  const blueAt = width * height;
  const redAt = blueAt * 1.25;
  const gain = (white - black) / 255;
  const stepX = Math.cos(view.angle) * view.step;
  const stepY = Math.sin(view.angle) * view.step;
  // When shrinking much, pixels further apart are mixed: else thin lines would come and go from frame to frame.
  const reach = Math.max(1, Math.round(view.step / 2));
  let at = 0;
  for (let row = 0; row < view.height; row++) {
    const first = inFrame(view, 0.5, row + 0.5);
    let x = first.x - reach / 2;
    let y = first.y - reach / 2;
    for (let column = 0; column < view.width; column++, at++, x += stepX, y += stepY) {
      if (x < 0 || y < 0 || x >= width - reach || y >= height - reach) {
        out[at] = out[at + area] = out[at + 2 * area] = black;
        continue;
      }
      const left = x | 0;
      const top = y | 0;
      const right = reach > 1 ? 0.5 : x - left;
      const below = reach > 1 ? 0.5 : y - top;
      const upper = top * width + left;
      const lower = upper + reach * width;
      const above = data[upper]! + (data[upper + reach]! - data[upper]!) * right;
      const under = data[lower]! + (data[lower + reach]! - data[lower]!) * right;
      const light = (above + (under - above) * below - 16) * 1.164 * gain + black;
      const colour = (top >> 1) * (width >> 1) + (left >> 1);
      const blue = (data[blueAt + colour]! - 128) * gain;
      const red = (data[redAt + colour]! - 128) * gain;
      out[at] = light + 1.793 * red;
      out[at + area] = light - 0.213 * blue - 0.533 * red;
      out[at + 2 * area] = light + 2.112 * blue;
    }
  }
  return out;
}
