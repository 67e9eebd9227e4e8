import type { LayoutDoc, LayoutRegion } from '../../../shared/records/framing.ts';
import { removeKeyframe } from '../../lib/framing/keyframes.ts';
import { updateRegion } from '../../lib/framing/segments.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { useLayoutDoc } from './useLayoutDoc.ts';

/** Names one box of a framing document. */
export interface RegionPlace {
  layoutKey: string;
  segmentIndex: number;
  regionIndex: number;
}

/** One undo step, unless the change answers the same document. */
export function editLayout(layoutKey: string, label: string, change: (doc: LayoutDoc) => LayoutDoc): void {
  const { byClip, beginGesture, update } = useLayoutDoc.getState();
  const doc = byClip[layoutKey]?.doc;
  const next = doc && change(doc);
  if (!next || next === doc) return;
  beginGesture(layoutKey, label);
  update(layoutKey, () => next);
}

/** One undo step, unless the box is gone or stays the same. */
export const editRegion = (
  { layoutKey, segmentIndex, regionIndex }: RegionPlace,
  label: string,
  change: (region: LayoutRegion) => LayoutRegion,
): void =>
  editLayout(layoutKey, label, (doc) => {
    const region = doc.segments[segmentIndex]?.regions[regionIndex];
    const next = region && change(region);
    return next && next !== region ? updateRegion(doc, segmentIndex, regionIndex, () => next) : doc;
  });

/** Without an undo step: a drag has pushed one at its first move. */
export const writeRegion = (
  { layoutKey, segmentIndex, regionIndex }: RegionPlace,
  region: LayoutRegion,
): void =>
  useLayoutDoc
    .getState()
    .update(layoutKey, (doc) => updateRegion(doc, segmentIndex, regionIndex, () => region));

export const removeKeyframeAt = (
  layoutKey: string,
  segmentIndex: number,
  regionIndex: number,
  keyframeIndex: number,
): void =>
  editRegion({ layoutKey, segmentIndex, regionIndex }, UNDO_LABEL.framingPinRemove, (region) =>
    removeKeyframe(region, keyframeIndex),
  );
