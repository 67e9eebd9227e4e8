import { cropDimsForRatio, SINGLE_RATIO } from '../../shared/framing/cropDims.ts';
import { median } from '../../shared/framing/median.ts';
import { evenWithin, roundHalfUp } from '../../shared/framing/rounding.ts';
import { clamp } from '../../shared/general/clamp.ts';
import type { ReframeSegment, ReframeTimeline } from '../../shared/records/framing.ts';
import type { Span } from '../../shared/records/time.ts';
import type { Face } from './detector.ts';

/** A stretch of the clip, in clip seconds, and the faces of each of its sampled frames. */
export interface WatchedStretch extends Span {
  frames: (readonly Face[])[];
}

interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A face this close to the crop's edge, in crop widths, counts as cut off. */
const MARGIN = 0.04;
/** The eyes of a person belong in the upper part of a tall frame. */
const FACE_LEVEL = 0.4;
/** A crop that shows almost as much as the best one stays: a jump must be worth it. */
const KEEP_SHARE = 0.85;
/** So many places are tried from edge to edge, each then moved to the middle of the people it holds. */
const PLACES = 64;

/** What a face is worth of which this part is seen: a half one on the edge looks worse than none. */
const worthSeen = (part: number): number => part ** 3 - part * (1 - part) * 0.6;

/** How well a crop at `x` shows the people: large, sure faces count most. */
const shownBy = (x: number, w: number, faces: readonly Face[]): number => {
  // At the edge of the picture there is nothing more to show.
  const from = x <= 0 ? 0 : x + MARGIN * w;
  const to = x + w > 0.9999 ? 1 : x + w - MARGIN * w;
  return faces.reduce((sum, face) => {
    const [left, right] = [Math.max(0, face.x - face.w / 2), Math.min(1, face.x + face.w / 2)];
    const seen = Math.max(0, Math.min(right, to) - Math.max(left, from)) / (right - left);
    return sum + face.h * face.score * worthSeen(seen);
  }, 0);
};

/** The middle of the people that a crop around this centre holds. */
const centreOfShown = (centre: number, w: number, faces: readonly Face[]): number => {
  const inside = faces.filter((face) => Math.abs(face.x - centre) + face.w / 2 <= w / 2);
  return inside.length > 0
    ? (Math.min(...inside.map((face) => face.x)) + Math.max(...inside.map((face) => face.x))) / 2
    : centre;
};

function bestCrop(faces: readonly Face[], { w, h }: { w: number; h: number }): Box {
  const centred = { x: (1 - w) / 2, y: (1 - h) / 2, w, h };
  if (faces.length === 0) return centred;
  const places = Array.from({ length: PLACES + 1 }, (_, index) => {
    const centre = w / 2 + ((1 - w) * index) / PLACES;
    const x = clamp(centreOfShown(centre, w, faces) - w / 2, 0, 1 - w);
    return { x, shown: shownBy(x, w, faces) };
  });
  const best = places.reduce((a, b) => (b.shown > a.shown + 1e-9 ? b : a));
  const shown = faces.filter((face) => face.x > best.x && face.x < best.x + w);
  const level = median(shown.map((face) => face.y));
  return { x: best.x, y: clamp(level - FACE_LEVEL * h, 0, 1 - h), w, h };
}

interface HeldCrop extends Span {
  box: Box;
  faces: Face[];
}

/** Whether the crop that is shown already does as well as the best one. */
const serves = (box: Box, faces: readonly Face[]): boolean =>
  faces.length === 0 ||
  shownBy(box.x, box.w, faces) >= KEEP_SHARE * shownBy(bestCrop(faces, box).x, box.w, faces);

function segmentOf(
  { start, end, box, faces }: HeldCrop,
  track: number,
  width: number,
  height: number,
): ReframeSegment {
  const [w, h] = [evenWithin(box.w * width), evenWithin(box.h * height)];
  const x = clamp(roundHalfUp(box.x * width), 0, width - w);
  const y = clamp(roundHalfUp(box.y * height), 0, height - h);
  const shown = faces.filter((face) => face.x > box.x && face.x < box.x + box.w);
  const middle = (side: 'x' | 'y' | 'h', whole: number): number =>
    roundHalfUp(median(shown.map((one) => one[side])) * whole);
  const face = { x: middle('x', width), y: middle('y', height), h: middle('h', height) };
  const times = [start, end];
  return {
    start,
    end,
    layout: 'single',
    crops: [
      {
        track,
        w,
        h,
        keyframes: times.map((t) => ({ t, x, y })),
        ...(shown.length > 0 && { face: times.map((t) => ({ t, ...face })) }),
      },
    ],
  };
}

/** One still 9:16 crop for each stretch, around its people; it stays where it is as long as that serves as well. */
export function stillCrops(
  width: number,
  height: number,
  stretches: readonly WatchedStretch[],
): ReframeTimeline {
  const size = cropDimsForRatio(width, height, SINGLE_RATIO);
  const held: HeldCrop[] = [];
  stretches.forEach(({ start, end, frames }, index) => {
    const faces = frames.flat();
    // Without gaps: what lies between two stretches is cut out, but a frame on the edge must find its crop.
    const until = stretches[index + 1]?.start ?? end;
    const last = held.at(-1);
    if (last && serves(last.box, faces)) {
      last.end = until;
      last.faces.push(...faces);
    } else held.push({ start, end: until, box: bestCrop(faces, size), faces });
  });
  const segments = held.map((crop, track) => segmentOf(crop, track, width, height));
  return { version: 1, width, height, segments };
}
