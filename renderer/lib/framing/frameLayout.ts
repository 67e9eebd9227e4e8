import { cropAt } from '../../../shared/framing/rectAt.ts';
import type { ReframeCrop, ReframeSegment, ReframeTimeline } from '../../../shared/records/framing.ts';

/** The size at which a pane draws the whole source and where it begins, in the pane's pixels. */
export interface PaneTransform {
  width: number;
  height: number;
  tx: number;
  ty: number;
}

/** How the stage's two videos lie at one moment. */
export interface FrameLayout {
  primary: PaneTransform;
  paneA: { inset: string };
  /** The second person's pane; null while one is shown. */
  paneB: { inset: string; display: 'block'; transform: PaneTransform } | null;
  /** The second video has drifted too far from the first. */
  reseekSecondary: boolean;
  playSecondary: boolean;
}

const SPLIT_SYNC_TOLERANCE_SEC = 0.08;

export const segmentAt = (timeline: ReframeTimeline, t: number): ReframeSegment | null =>
  timeline.segments.find(({ start, end }) => start <= t && t < end) ?? null;

/** Makes the crop fill the pane's width; the crop's shape does the rest. */
function paneTransform(
  crop: ReframeCrop,
  t: number,
  timeline: Pick<ReframeTimeline, 'width' | 'height'>,
  paneWidth: number,
): PaneTransform {
  const { x, y, w } = cropAt(crop, t);
  const scale = paneWidth / w;
  return { width: timeline.width * scale, height: timeline.height * scale, tx: -x * scale, ty: -y * scale };
}

/** Runs on every drawn frame. */
export function computeFrameLayout(
  timeline: ReframeTimeline,
  t: number,
  playing: boolean,
  secondTime: number,
  paneWidth: number,
  paneHeight: number,
): FrameLayout {
  const segment = segmentAt(timeline, t);
  const { width, height } = timeline;
  const wholeFrame: ReframeCrop = { track: -1, w: width, h: height, keyframes: [{ t: 0, x: 0, y: 0 }] };
  const [first = wholeFrame, second] = segment?.crops ?? [];
  const primary = paneTransform(first, t, timeline, paneWidth);
  if (segment?.layout !== 'split' || !second)
    return { primary, paneA: { inset: '0' }, paneB: null, reseekSecondary: false, playSecondary: false };
  const half = paneHeight / 2;
  return {
    primary,
    paneA: { inset: `0 0 ${half}px 0` },
    paneB: {
      inset: `${half}px 0 0 0`,
      display: 'block',
      transform: paneTransform(second, t, timeline, paneWidth),
    },
    reseekSecondary: Math.abs(secondTime - t) > SPLIT_SYNC_TOLERANCE_SEC,
    playSecondary: playing,
  };
}
