/** A picture as ffmpeg writes it with `-pix_fmt yuv420p`, in limited range. Width and height are even. */
export interface Frame {
  width: number;
  height: number;
  data: Uint8Array;
}

/** A square in a frame, in pixels: its centre, its side, and how far it is turned clockwise, in radians. */
export interface Square {
  x: number;
  y: number;
  size: number;
  angle: number;
}

export const distance = (a: { x: number; y: number }, b: { x: number; y: number }): number =>
  Math.hypot(a.x - b.x, a.y - b.y);

/** The shared area of two upright squares, as a fraction of the smaller one. */
export function overlap(a: Square, b: Square): number {
  const smaller = Math.min(a.size, b.size);
  const shared = (apart: number): number =>
    Math.max(0, Math.min(smaller, (a.size + b.size) / 2 - Math.abs(apart)));
  return (shared(a.x - b.x) * shared(a.y - b.y)) / smaller ** 2;
}
