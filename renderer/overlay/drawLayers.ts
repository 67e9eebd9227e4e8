import type { Rows } from '../../shared/caption/captionBand.ts';
import type { LayerState } from '../../shared/caption/layerStates.ts';
import { MARK_PX, markSquares } from '../../shared/caption/presentMark.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { element } from '../lib/drawing/nodes.ts';
import { extentOf } from './extentOf.ts';
import { fontsSettled } from './fonts.ts';
import { breakRows, type Layer, layerOf, type Pictures } from './layers.ts';
import { clearPage, stageCell } from './stage.ts';

export interface DrawRequest extends Pictures {
  out: OverlayOutput;
  states: LayerState[];
  /** Written under the pictures; `readMark` finds it in the capture. */
  mark: number;
  /** Layers that would make the page taller than this are left out; the first is always drawn. */
  maxRows: number;
  /** Widens the rows around the boxes, for ink that reaches farther than its look tells. */
  spread: number;
}

/** The first `count` layers, each as `height` rows of the frame from row `top` on; the mark follows below the last. */
export interface DrawnLayers extends Rows {
  count: number;
}

/** Between a box and a cut: letters may stand out of their boxes a little. */
const SLACK_PX = 6;

/** The rows of the frame in which the layers' ink lies. */
function inkRows(layers: readonly Layer[], playH: number, spread: number): Rows {
  const extent = extentOf(layers, spread);
  const top = Math.max(0, Math.floor(extent.top - SLACK_PX * spread));
  const end = Math.min(playH, Math.ceil(extent.bottom + SLACK_PX * spread));
  // A layer without any box, or outside the frame, still needs its empty picture.
  return end > top ? { top, height: end - top } : { top: 0, height: 1 };
}

/** Draws layers one below the other: a capture costs nearly the same for ten as for one. */
export async function drawLayers(request: DrawRequest): Promise<DrawnLayers> {
  const { out, states, mark, maxRows, spread, ...pictures } = request;
  clearPage();
  const layers = states.map((state) => layerOf(out, state, pictures));
  const cells = layers.map(({ wrapper }) => stageCell(out, wrapper));
  document.body.append(...cells.map(({ cell }) => cell));
  // Text asks for its fonts only once it is laid out.
  document.body.getBoundingClientRect();
  await fontsSettled();
  breakRows(layers);
  for (const { place } of layers) await place?.();

  const { top, height } = inkRows(layers, out.playH, spread);
  const count = Math.min(cells.length, Math.max(1, Math.floor((maxRows - MARK_PX) / height)));
  for (const { showRows } of cells.slice(0, count)) showRows(top, height);
  for (const { cell } of cells.slice(count)) cell.remove();

  const strip = element('div', 'mark');
  for (const white of markSquares(mark)) {
    const square = element('div', '', { width: MARK_PX, height: MARK_PX });
    square.style.background = white ? '#fff' : '#000';
    strip.append(square);
  }
  // The mark is added last, so a capture that shows it also shows every layer in its final place.
  document.body.append(strip);
  return { count, top, height };
}
