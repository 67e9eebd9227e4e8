import type { FaceSample, ReframeCrop, ReframeSegment, ReframeTimeline } from '../records/framing.ts';
import { roundMs, type Span } from '../records/time.ts';
import { median } from './median.ts';
import { roundHalfUp } from './rounding.ts';

interface Point {
  t: number;
  x: number;
  y: number;
}

interface Seen {
  centres: Point[];
  faces: FaceSample[];
}

interface Held {
  centre: { x: number; y: number } | null;
  face: { x: number; y: number; h: number } | null;
}

const groupKey = (segment: ReframeSegment, crop: ReframeCrop): string => `${crop.track}|${segment.layout}`;

/** The samples inside the window, or all of them when it holds none. */
function preferWindow<T extends { t: number }>(samples: T[], window: Span | undefined): T[] {
  if (!window) return samples;
  const inside = samples.filter(({ t }) => t >= window.start && t <= window.end);
  return inside.length > 0 ? inside : samples;
}

function gather(timeline: ReframeTimeline): Map<string, Seen> {
  const groups = new Map<string, Seen>();
  for (const segment of timeline.segments) {
    for (const crop of segment.crops) {
      const key = groupKey(segment, crop);
      const seen = groups.get(key) ?? { centres: [], faces: [] };
      groups.set(key, seen);
      for (const { t, x, y, w = crop.w, h = crop.h } of crop.keyframes)
        seen.centres.push({ t, x: x + w / 2, y: y + h / 2 });
      for (const sample of crop.face ?? []) seen.faces.push(sample);
    }
  }
  return groups;
}

function hold({ centres, faces }: Seen, window: Span | undefined): Held {
  const points = preferWindow(centres, window);
  const samples = preferWindow(faces, window);
  const middle = <K extends string>(list: Record<K, number>[], field: K): number =>
    median(list.map((entry) => entry[field]));
  return {
    centre: points.length > 0 ? { x: middle(points, 'x'), y: middle(points, 'y') } : null,
    face:
      samples.length > 0
        ? {
            x: roundHalfUp(middle(samples, 'x')),
            y: roundHalfUp(middle(samples, 'y')),
            h: roundHalfUp(middle(samples, 'h')),
          }
        : null,
  };
}

function holdCrop(crop: ReframeCrop, { centre, face }: Held, times: number[], frame: ReframeTimeline) {
  const first = crop.keyframes[0];
  if (!centre || !first) return crop;
  const { w = crop.w, h = crop.h } = first;
  const place = (middle: number, size: number, room: number): number =>
    Math.max(0, Math.min(roundHalfUp(middle - size / 2), room - size));
  const x = place(centre.x, w, frame.width);
  const y = place(centre.y, h, frame.height);
  const held: ReframeCrop = { ...crop, keyframes: times.map((t) => ({ t, x, y, w, h })) };
  if (crop.face && face) held.face = times.map((t) => ({ t, ...face }));
  return held;
}

/**
 * Lock on: each person keeps one still position per layout, the middle of where following had put them. A window
 * (the clip's own stretch) makes only what was seen inside it count, where there is anything.
 */
export function lockTimeline(timeline: ReframeTimeline, window?: Span): ReframeTimeline {
  const held = new Map([...gather(timeline)].map(([key, seen]) => [key, hold(seen, window)]));
  const { width, height, speakers, source, labelsSeen } = timeline;
  return {
    version: 1,
    width,
    height,
    ...(speakers && { speakers }),
    ...(source !== undefined && { source }),
    ...(labelsSeen !== undefined && { labelsSeen }),
    segments: timeline.segments.map((segment) => {
      const { start, end, layout, punch, conf } = segment;
      const times = [roundMs(start), roundMs(end)];
      return {
        start,
        end,
        layout,
        ...(punch && { punch }),
        ...(conf !== undefined && { conf }),
        crops: segment.crops.map((crop) =>
          holdCrop(crop, held.get(groupKey(segment, crop))!, times, timeline),
        ),
      };
    }),
  };
}
