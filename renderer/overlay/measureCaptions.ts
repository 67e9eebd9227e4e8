import type { CaptionLayerState } from '../../shared/caption/layerStates.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { type Extent, extentOf } from './extentOf.ts';
import { breakRows, captionLayer, settleText } from './layers.ts';
import { clearPage, emptyStage } from './stage.ts';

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
  settleText(layers, out, out.caption.style.tiltDeg);
  return extentOf(layers, 0);
}
