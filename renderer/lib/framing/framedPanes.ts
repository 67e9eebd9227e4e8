import { cropAt, type Rect } from '../../../shared/framing/rectAt.ts';
import { centreCropTimeline } from '../../../shared/framing/wholeShot.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import { segmentAt } from './frameLayout.ts';

/**
 * What each pane of the vertical video shows at a time, top first, in the pixels of a picture of the given size.
 * Outside its framing the nearest frame holds; without any, the middle shows.
 */
export function framedPanes(
  framing: ReframeTimeline | null,
  sec: number,
  width: number,
  height: number,
): Rect[] {
  const timeline = framing?.segments.length ? framing : centreCropTimeline(width, height, 1);
  const { segments } = timeline;
  const segment = segmentAt(timeline, sec) ?? segments.findLast(({ start }) => start <= sec) ?? segments[0]!;
  // A proxy is smaller than the recording that was framed.
  const [across, down] = [width / timeline.width, height / timeline.height];
  return segment.crops.slice(0, segment.layout === 'split' ? 2 : 1).map((crop) => {
    const { x, y, w, h } = cropAt(crop, clamp(sec, segment.start, segment.end));
    return { x: x * across, y: y * down, w: w * across, h: h * down };
  });
}
