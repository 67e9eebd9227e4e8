import { firstWhere } from '../../../shared/cuts/firstWhere.ts';
import { cropAt, type Rect } from '../../../shared/framing/rectAt.ts';
import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import type { FrameRate } from '../../ffmpeg/mediaFacts.ts';
import { perSecond } from '../plan/frameRate.ts';
import type { FrameRun } from '../plan/frameRuns.ts';

interface FramedSource {
  media: { video: { width: number; height: number } };
  framing: ReframeTimeline;
  framingFromSec: number;
}

/** What one output frame shows: one crop of the source, or two, the top one first. */
export type Panes = readonly Rect[];

const SLOW_ZOOM_PER_SEC = 0.012;
const SLOW_ZOOM_MOST = 1.15;
/** Faces stand a little above the middle: the zoom holds still there. */
const SLOW_ZOOM_ANCHOR_Y = 0.42;

const closer = ({ x, y, w, h }: Rect, by: number): Rect => ({
  x: x + (w - w / by) / 2,
  y: y + (h - h / by) * SLOW_ZOOM_ANCHOR_Y,
  w: w / by,
  h: h / by,
});

/** The crops of every output frame, in source pixels. */
export function framedFrames(
  runs: readonly FrameRun[],
  sources: readonly FramedSource[],
  rate: FrameRate,
  slowZoom: boolean,
): Panes[] {
  const fps = perSecond(rate);
  const frames: Panes[] = [];
  let turn = '';
  let turnFrom = 0;
  for (const run of runs) {
    const { media, framing, framingFromSec } = sources[run.source]!;
    const { width, height } = media.video;
    const [toWidth, toHeight] = [width / framing.width, height / framing.height];
    for (let i = 0; i < run.count; i++) {
      const sec = (run.from + i) / fps - framingFromSec;
      // The middle of the frame's time decides: borders are rounded to milliseconds, frames are not.
      const after = firstWhere(framing.segments, ({ end }) => end > sec + 0.5 / fps);
      // Framing may end a moment before the picture does; the last framing then stays.
      const segment = framing.segments[Math.min(after, framing.segments.length - 1)]!;
      const framed = `${run.source} ${segment.layout} ${segment.crops.map(({ track }) => track)}`;
      if (framed !== turn) {
        turn = framed;
        turnFrom = frames.length;
      }
      const zoom = slowZoom
        ? Math.min(SLOW_ZOOM_MOST, 1 + ((frames.length - turnFrom) / fps) * SLOW_ZOOM_PER_SEC)
        : 1;
      frames.push(
        segment.crops.slice(0, segment.layout === 'split' ? 2 : 1).map((crop) => {
          const { x, y, w, h } = cropAt(crop, sec);
          return closer({ x: x * toWidth, y: y * toHeight, w: w * toWidth, h: h * toHeight }, zoom);
        }),
      );
    }
  }
  return frames;
}
