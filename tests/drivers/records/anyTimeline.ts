import fc from 'fast-check';
import type { ReframeCrop, ReframeSegment, ReframeTimeline } from '../../../shared/records/framing.ts';
import { frozen } from './frozen.ts';

const FRAMES = [
  [1920, 1080],
  [1080, 1920],
  [3840, 2160],
  [1280, 720],
  [999, 701],
] as const;

const evenUpTo = (most: number) => fc.integer({ min: 1, max: Math.floor(most / 2) }).map((half) => half * 2);

/** A crop whose keyframes may move, resize and jump (two keyframes at one time). */
const anyCrop = (frame: readonly [number, number], start: number, end: number): fc.Arbitrary<ReframeCrop> =>
  fc
    .record({
      track: fc.integer({ min: 0, max: 2 }),
      w: evenUpTo(frame[0]),
      h: evenUpTo(frame[1]),
      points: fc.array(fc.tuple(fc.integer({ min: 0, max: 10 }), fc.nat(1000), fc.nat(1000)), {
        minLength: 1,
        maxLength: 6,
      }),
    })
    .map(({ track, w, h, points }) => ({
      track,
      w,
      h,
      keyframes: points
        .toSorted((a, b) => a[0] - b[0])
        .map(([step, x, y]) => ({
          t: start + ((end - start) * step) / 10,
          x: Math.floor(((frame[0] - w) * x) / 1000),
          y: Math.floor(((frame[1] - h) * y) / 1000),
        })),
    }));

/** Framing as an engine may send it: segments end to end from 0, each at least half a second long. */
export const anyTimeline: fc.Arbitrary<ReframeTimeline> = fc
  .tuple(
    fc.constantFrom(...FRAMES),
    fc.array(fc.tuple(fc.integer({ min: 500, max: 9000 }), fc.boolean()), { minLength: 1, maxLength: 5 }),
  )
  .chain(([frame, lengths]) => {
    let start = 0;
    const segments = lengths.map(([ms, split]): fc.Arbitrary<ReframeSegment> => {
      const span = { start, end: start + ms / 1000 };
      start = span.end;
      const crop = anyCrop(frame, span.start, span.end);
      return fc.tuple(crop, crop).map(([top, bottom]) => ({
        ...span,
        layout: split ? 'split' : 'single',
        crops: split ? [top, bottom] : [top],
      }));
    });
    return fc
      .tuple(...segments)
      .map((list) => frozen({ version: 1, width: frame[0], height: frame[1], segments: list }));
  });
