import type { CaptionLayerState } from '../../shared/caption/layerStates.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { hasSize, partsOf } from './changedBox.ts';
import { breakRows, captionLayer, settleText } from './layers.ts';
import { clearPage, emptyStage } from './stage.ts';

interface Extent {
  top: number;
  bottom: number;
}

/** How far up and down the boxes of all the captions reach. */
export function measureCaptions({
  out,
  states,
}: {
  out: OverlayOutput;
  states: CaptionLayerState[];
}): Extent {
  clearPage();
  const stage = emptyStage(out);
  document.body.append(stage);
  // Side by side on one stage: they are placed absolutely, and one layout serves them all.
  const layers = states.map((state) => captionLayer(out, state));
  stage.append(...layers.map(({ wrapper }) => wrapper));
  breakRows(layers);
  settleText(layers, out);
  const parts = layers.flatMap(partsOf).filter(hasSize);
  return {
    top: parts.reduce((top, part) => Math.min(top, part.top), Number.POSITIVE_INFINITY),
    bottom: parts.reduce((bottom, part) => Math.max(bottom, part.bottom), Number.NEGATIVE_INFINITY),
  };
}
