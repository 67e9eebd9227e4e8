import {
  cropDimsForRatio,
  MIN_REGION_W,
  SINGLE_RATIO,
  SPLIT_RATIO,
} from '../../../shared/framing/cropDims.ts';
import { regionRectAt } from '../../../shared/framing/rectAt.ts';
import { isWholeShot } from '../../../shared/framing/tracks.ts';
import type {
  FramingLayout,
  LayoutDoc,
  LayoutRegion,
  LayoutSegment,
} from '../../../shared/records/framing.ts';
import { clampPunch, PUNCH_MAX, PUNCH_REST } from './punchLevels.ts';

/** The box of a layout that isn't punched in. */
export const restDims = (doc: LayoutDoc, layout: FramingLayout): { w: number; h: number } =>
  cropDimsForRatio(doc.sourceWidth, doc.sourceHeight, layout === 'split' ? SPLIT_RATIO : SINGLE_RATIO);

/** How close a region is punched in at a time. */
export function punchAmountOf(
  doc: LayoutDoc,
  segment: LayoutSegment,
  region: LayoutRegion,
  t: number,
): number {
  const rest = restDims(doc, segment.layout).w;
  const { w } = regionRectAt(region, t);
  return rest && w ? rest / w : PUNCH_REST;
}

/** The closest that a stepper may go: the box is then as narrow as boxes may be. */
export function punchCeilingOf(doc: LayoutDoc, layout: FramingLayout = 'single'): number {
  const rest = restDims(doc, layout).w;
  return rest ? clampPunch(rest / MIN_REGION_W) : PUNCH_MAX;
}

/** Only a person shown alone can be stepped closer or wider. */
export const stepperLocked = (segment: LayoutSegment | null | undefined): boolean => {
  const region = segment?.regions[0];
  return segment?.layout !== 'single' || !region || isWholeShot(region.track);
};
