import type { FramingLayout, LayoutDoc } from '../../../shared/records/framing.ts';
import type { Span } from '../../../shared/records/time.ts';
import { framedTrack } from './segments.ts';

/** A cell of the layout lane: neighbouring segments that show the same person, or two people. */
export interface LayoutRun extends Span {
  layout: FramingLayout;
  track: number;
  /** Index of the run's last segment. */
  lastSeg: number;
}

export function layoutRuns(doc: LayoutDoc): LayoutRun[] {
  const runs: LayoutRun[] = [];
  doc.segments.forEach((segment, i) => {
    const { start, end, layout } = segment;
    const track = framedTrack(segment);
    const last = runs.at(-1);
    if (last?.layout === layout && last.track === track) Object.assign(last, { end, lastSeg: i });
    else runs.push({ start, end, layout, track, lastSeg: i });
  });
  return runs;
}

/** Every framed track in order of first appearance, the whole shot included. */
export const trackOrder = (doc: LayoutDoc): number[] => [
  ...new Set(doc.segments.flatMap(({ regions }) => regions.map(({ track }) => track))),
];
