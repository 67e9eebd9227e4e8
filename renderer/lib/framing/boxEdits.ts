import { isAuto } from '../../../shared/framing/layoutDoc.ts';
import { roundHalfUp } from '../../../shared/framing/rounding.ts';
import type { LayoutDoc, LayoutRegion } from '../../../shared/records/framing.ts';
import {
  addKeyframe,
  setStaticRegion,
  takeManualControl,
  upsertKeyframe,
  zoomKeyframe,
} from './keyframes.ts';
import { updateRegion } from './segments.ts';

/** Pins, splits and switches made by hand lie on whole tenths of a second. */
export const actionTime = (playheadSec: number): number => roundHalfUp(playheadSec * 10) / 10;

/** An automatic box is pinned in its new place for its whole segment; a hand-set one gets a pin at `t`. */
export const movedBox = (region: LayoutRegion, t: number, x: number, y: number): LayoutRegion =>
  isAuto(region) ? { ...setStaticRegion(region, t, x, y), mode: 'manual' } : upsertKeyframe(region, t, x, y);

export const zoomedBox = (region: LayoutRegion, t: number, factor: number): LayoutRegion =>
  zoomKeyframe(isAuto(region) ? takeManualControl(region, t) : region, t, factor);

const pinnedBox = (region: LayoutRegion, t: number): LayoutRegion =>
  isAuto(region) ? takeManualControl(region, t) : addKeyframe(region, t);

/** Every box of the segment gets a pin at `t`; the same document when all have it. */
export const pinnedSegment = (doc: LayoutDoc, segmentIndex: number, t: number): LayoutDoc =>
  (doc.segments[segmentIndex]?.regions ?? []).reduce(
    (pinned, _, at) => updateRegion(pinned, segmentIndex, at, (region) => pinnedBox(region, t)),
    doc,
  );
