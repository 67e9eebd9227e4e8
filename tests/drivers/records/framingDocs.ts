import { cropDimsForRatio, SINGLE_RATIO, SPLIT_RATIO } from '../../../shared/framing/cropDims.ts';
import type { LayoutDoc, LayoutRegion, LayoutSegment } from '../../../shared/records/framing.ts';
import { frozen } from './frozen.ts';

export const FULL_HD = [1920, 1080] as const;

/** A region of the rest size with its left edge at `x`, as the engine makes them. */
export function regionOf(track: number, x = 0, change: Partial<LayoutRegion> = {}): LayoutRegion {
  const ratio = change.slot === undefined ? SINGLE_RATIO : SPLIT_RATIO;
  return {
    track,
    slot: 0,
    ...cropDimsForRatio(...FULL_HD, ratio),
    keyframes: [{ t: 0, x, y: 0 }],
    ...change,
  };
}

/** One person for a track number; two, the top one first, for a pair. */
export function segmentOf(
  start: number,
  end: number,
  tracks: number | [number, number],
  change: Partial<LayoutSegment> = {},
): LayoutSegment {
  return typeof tracks === 'number'
    ? { start, end, layout: 'single', regions: [regionOf(tracks, 0.1)], ...change }
    : {
        start,
        end,
        layout: 'split',
        regions: tracks.map((track, slot) => regionOf(track, 0.1, { slot })),
        ...change,
      };
}

export const docOf = (...segments: LayoutSegment[]): LayoutDoc =>
  frozen({ version: 2, sourceWidth: FULL_HD[0], sourceHeight: FULL_HD[1], segments });

/** "0-4 single 1, 4-9 split 1+2": what a document shows, in one line. */
export const shows = (doc: LayoutDoc): string =>
  doc.segments
    .map(
      ({ start, end, layout, regions }) =>
        `${start}-${end} ${layout} ${regions.map(({ track }) => track).join('+')}`,
    )
    .join(', ');
