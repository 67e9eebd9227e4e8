import type { LayerState } from '../../shared/caption/layerStates.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { fontsSettled } from './fonts.ts';
import { layerOf, type Pictures } from './layers.ts';
import { canObservePaint, nextPaint, paintOf } from './painted.ts';
import { emptyStage } from './stage.ts';

export interface DrawRequest extends Pictures {
  out: OverlayOutput;
  ls: LayerState;
  /** Names this draw, so that its paint can be told from the one before. */
  presentId?: string;
}

/** Draws one layer alone; answers whether the page saw it painted. */
export async function drawLayer({ out, ls, presentId, ...pictures }: DrawRequest): Promise<boolean> {
  const stage = emptyStage(out);
  const { box, wrapper, place } = layerOf(out, ls, pictures);
  // Laid out unseen first: text asks for its fonts only then, and must not be painted in another face.
  wrapper.style.visibility = 'hidden';
  stage.append(wrapper);
  wrapper.getBoundingClientRect();
  await fontsSettled();
  const painted = ls.kind === 'caption' && presentId && canObservePaint() ? paintOf(box, presentId) : null;
  wrapper.style.visibility = '';
  await place?.();
  if (painted) return painted;
  await nextPaint();
  return false;
}
