import { type Rect, regionRectAt } from '../../../shared/framing/rectAt.ts';
import type {
  LayoutRegion,
  LayoutSegment,
  ReframeTimeline,
  SeenFace,
} from '../../../shared/records/framing.ts';
import { middleOf } from '../../../shared/records/time.ts';

/** The engine's framing of the same recording, which knows where everybody is. */
export type Seen = ReframeTimeline | null | undefined;

/** The faces that can be chosen from in the middle of a segment, as fractions of the frame. */
export function facesInSight(seen: Seen, segment: LayoutSegment): SeenFace[] {
  const t = middleOf(segment);
  const faces = seen?.segments.find(({ start, end }) => start <= t && t < end)?.faces ?? [];
  return faces.map((face) => ({
    ...face,
    x: face.x / seen!.width,
    y: face.y / seen!.height,
    h: face.h / seen!.height,
  }));
}

const holds = ({ x, y, w, h }: Rect, face: SeenFace): boolean =>
  face.x >= x && face.x <= x + w && face.y >= y && face.y <= y + h;

/** Whom a box shows. A box that was dragged to somebody else still has the track of the person before. */
export function faceInBox(
  faces: readonly SeenFace[],
  region: LayoutRegion | undefined,
  t: number,
): SeenFace | undefined {
  if (!region) return undefined;
  const box = regionRectAt(region, t);
  const fromMiddle = ({ x }: SeenFace): number => Math.abs(x - box.x - box.w / 2);
  const shown = faces.filter((face) => holds(box, face)).sort((a, b) => fromMiddle(a) - fromMiddle(b));
  return shown.find(({ track }) => track === region.track) ?? shown[0];
}
