import { isAuto } from '../../../shared/framing/layoutDoc.ts';
import type { FramingLayout, LayoutDoc, LayoutRegion } from '../../../shared/records/framing.ts';
import { CENTRED, medianFaceH, placeOnFace } from './faceBox.ts';
import { takeManualControl } from './keyframes.ts';
import { restDims } from './punchAmount.ts';
import { updateRegion } from './segments.ts';

/**
 * The automatic region of a track from the segment nearest to `t` that frames it, for a frame of the given layout. A pane
 * of a split has another shape than a single frame: where the track has only the other shape, a box is made around its face.
 */
export function regionForTrack(
  draft: LayoutDoc,
  track: number,
  t: number,
  wanted: FramingLayout = 'single',
): LayoutRegion | null {
  const nearestFirst = draft.segments
    .flatMap(({ start, end, layout, regions }) =>
      regions
        .filter((region) => region.track === track && isAuto(region))
        .map((region) => ({ region, layout, distance: Math.max(0, start - t, t - end) })),
    )
    .sort((a, b) => a.distance - b.distance);
  const fitting = nearestFirst.find(({ layout }) => layout === wanted);
  if (fitting) return fitting.region;
  const withFace = nearestFirst.find(({ region }) => medianFaceH(region) > 0);
  const { w, h } = restDims(draft, wanted);
  return withFace ? { ...placeOnFace(withFace.region, w, h, CENTRED), slot: 0 } : null;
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
  const segment = doc.segments[segmentIndex];
  const region = segment?.regions[regionIndex];
  if (!region || isAuto(region) === follow) return doc;
  const next = follow ? regionForTrack(draft, region.track, t, segment.layout) : takeManualControl(region, t);
  return next ? updateRegion(doc, segmentIndex, regionIndex, () => ({ ...next, slot: region.slot })) : doc;
}
