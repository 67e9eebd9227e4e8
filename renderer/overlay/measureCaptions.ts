import type { CaptionExtents } from '../../shared/caption/captionBand.ts';
import type { CaptionLayerState } from '../../shared/caption/layerStates.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { captionLayer, settleText } from './layers.ts';
import { nextPaint } from './painted.ts';
import { emptyStage } from './stage.ts';

/** How far up and down the boxes of all the captions reach. */
export async function measureCaptions({
  out,
  states,
}: {
  out: OverlayOutput;
  states: CaptionLayerState[];
}): Promise<CaptionExtents> {
  const stage = emptyStage(out);
  // Side by side on one stage: they are placed absolutely, and one layout serves them all.
  const layers = states.map((state) => captionLayer(out, state));
  stage.append(...layers.map(({ wrapper }) => wrapper));
  settleText(layers, out, out.caption.style.tiltDeg);
  let top = Number.POSITIVE_INFINITY;
  let bottom = Number.NEGATIVE_INFINITY;
  for (const part of stage.querySelectorAll('*')) {
    const rect = part.getBoundingClientRect();
    if (rect.width === 0 && rect.height === 0) continue;
    top = Math.min(top, rect.top);
    bottom = Math.max(bottom, rect.bottom);
  }
  stage.replaceChildren();
  await nextPaint();
  return { top, bottom, vw: window.innerWidth, vh: window.innerHeight, dpr: window.devicePixelRatio };
}
