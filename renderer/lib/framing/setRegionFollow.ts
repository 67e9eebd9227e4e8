import { isAuto } from '../../../shared/framing/layoutDoc.ts';
import type { LayoutDoc, LayoutRegion } from '../../../shared/records/framing.ts';
import { takeManualControl } from './keyframes.ts';
import { updateRegion } from './segments.ts';

/** The automatic region of a track from the segment nearest to `t` that frames it. */
export function regionForTrack(draft: LayoutDoc, track: number, t: number): LayoutRegion | null {
  const found = draft.segments.flatMap(({ start, end, layout, regions }) =>
    regions
      .filter((region) => region.track === track && isAuto(region))
      .map((region) => ({ region, isPane: layout === 'split', distance: Math.max(0, start - t, t - end) })),
  );
  // A pane of a split has another shape than the single frame that borrows it.
  return found.filter(({ isPane }) => !isPane).sort((a, b) => a.distance - b.distance)[0]?.region ?? null;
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
