import { isAuto } from '../../../shared/framing/layoutDoc.ts';
import type { LayoutDoc, LayoutRegion } from '../../../shared/records/framing.ts';
import { CENTRED, medianFaceH, placeOnFace } from './faceBox.ts';
import { takeManualControl } from './keyframes.ts';
import { restDims } from './punchAmount.ts';
import { updateRegion } from './segments.ts';

/** The automatic region of a track for a single frame, from the segment nearest to `t` that frames it. */
export function regionForTrack(draft: LayoutDoc, track: number, t: number): LayoutRegion | null {
  const nearestFirst = draft.segments
    .flatMap(({ start, end, layout, regions }) =>
      regions
        .filter((region) => region.track === track && isAuto(region))
        .map((region) => ({ region, layout, distance: Math.max(0, start - t, t - end) })),
    )
    .sort((a, b) => a.distance - b.distance);
  const single = nearestFirst.find(({ layout }) => layout === 'single');
  if (single) return single.region;
  // A pane of a split has another shape, so of somebody who is never shown alone only the face can be used.
  const pane = nearestFirst.find(({ region }) => medianFaceH(region) > 0);
  const { w, h } = restDims(draft, 'single');
  return pane ? { ...placeOnFace(pane.region, w, h, CENTRED), slot: 0 } : null;
}

/** Lets a box follow its face again, or holds it where it is at `t`. The same document when nothing changes. */
export function setRegionFollow(
  doc: LayoutDoc,
  draft: LayoutDoc,
  segmentIndex: number,
  regionIndex: number,
  t: number,
  follow: boolean,
): LayoutDoc {
  const region = doc.segments[segmentIndex]?.regions[regionIndex];
  if (!region || isAuto(region) === follow) return doc;
  const next = follow ? regionForTrack(draft, region.track, t) : takeManualControl(region, t);
  return next ? updateRegion(doc, segmentIndex, regionIndex, () => ({ ...next, slot: region.slot })) : doc;
}
