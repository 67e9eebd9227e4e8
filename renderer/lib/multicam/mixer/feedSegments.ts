import type { AnalysedCamera } from '../../../../shared/records/multicam.ts';

/** One file of a camera, on the camera's own clock: master time plus the camera's offset. */
export interface FeedSegment {
  startSec: number;
  durationSec: number;
}

export const feedSegments = (camera: AnalysedCamera): FeedSegment[] =>
  (camera.segments ?? []).map(({ offsetSec, durationSec }) => ({
    startSec: camera.offsetSec - offsetSec,
    durationSec,
  }));

export const segmentEnd = ({ startSec, durationSec }: FeedSegment): number => startSec + durationSec;

/** The first segment that covers a time, or -1. */
export const segmentAt = (segments: readonly FeedSegment[], cameraSec: number): number =>
  segments.findIndex((segment) => segment.startSec <= cameraSec && cameraSec < segmentEnd(segment));

/** The segment that starts soonest after a time, or -1. */
export function nextSegmentAfter(segments: readonly FeedSegment[], cameraSec: number): number {
  const starts = segments.map(({ startSec }) => startSec);
  return starts.indexOf(Math.min(...starts.filter((start) => start > cameraSec)));
}
