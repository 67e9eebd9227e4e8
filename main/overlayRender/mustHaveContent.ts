import type { LayerState } from '../../shared/caption/layerStates.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';

/** Whether an empty picture of this layer would be a mistake. */
export function mustHaveContent(state: LayerState, out: OverlayOutput, hasRevealPicture: boolean): boolean {
  switch (state.kind) {
    case 'title':
      return state.typed !== undefined || out.title?.text.trim() !== '';
    case 'watermark':
      return false;
    case 'reveal':
      return hasRevealPicture && (state.animT ?? 1) >= 0.5 && (state.exitT ?? 0) < 0.5;
    default:
      return true;
  }
}
