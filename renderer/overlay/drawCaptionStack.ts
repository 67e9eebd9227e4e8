import type { CaptionLayerState } from '../../shared/caption/layerStates.ts';
import { MARK_PX, markSquares } from '../../shared/caption/presentMark.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { fontsSettled } from './fonts.ts';
import { captionLayer, settleText } from './layers.ts';
import { element } from './nodes.ts';
import { emptyStage, stageRows } from './stage.ts';

export interface StackRequest {
  out: OverlayOutput;
  states: CaptionLayerState[];
  /** The rows of the frame that each picture shows: `capY` and `capH` of the output's band plan. */
  top: number;
  height: number;
  /** Written under the pictures; `readMark` finds it in the capture. */
  mark: number;
}

/**
 * Draws many captions at once, one below the other: a capture costs nearly the same for ten as for one. Answers the
 * page's drawn height: picture `i` begins at row `i * height`, the mark below the last one.
 */
export async function drawCaptionStack({ out, states, top, height, mark }: StackRequest): Promise<number> {
  emptyStage(out).remove();
  const layers = states.map((state) => captionLayer(out, state));
  const cells = layers.map(({ wrapper }) => {
    const { cell, stage } = stageRows(out, top, height);
    stage.append(wrapper);
    return cell;
  });
  const squares = markSquares(mark).map((white) => {
    const square = element('div', '', { width: MARK_PX, height: MARK_PX });
    square.style.background = white ? '#fff' : '#000';
    return square;
  });
  const strip = element('div', 'mark');
  strip.append(...squares);
  document.body.append(...cells, strip);
  document.body.getBoundingClientRect();
  await fontsSettled();
  settleText(layers, out, out.caption.style.tiltDeg);
  return states.length * height + MARK_PX;
}
