import type { LayerState } from '../../shared/caption/layerStates.ts';
import { onProofLines } from '../../shared/caption/paintProof.ts';
import { MARK_PX, markSquares } from '../../shared/caption/presentMark.ts';
import type { Box } from '../../shared/general/box.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { element } from '../lib/drawing/nodes.ts';
import { changedBox, partsOf } from './changedBox.ts';
import { fontsSettled } from './fonts.ts';
import { breakRows, type Layer, layerOf, type Pictures, settleText } from './layers.ts';
import { onShelves } from './shelves.ts';
import { clearPage, stageCell } from './stage.ts';

export interface DrawRequest extends Pictures {
  out: OverlayOutput;
  states: LayerState[];
  /** Written under the pictures; `readMark` finds it in the capture. */
  mark: number;
  /** Layers that would make the page taller than this are left out; the first is always drawn. */
  maxRows: number;
  /** Widens the boxes, for ink that reaches farther than its look tells. */
  spread: number;
}

/** A piece of a layer's frame, and where it stands in the page. */
export interface DrawnPiece {
  box: Box;
  x: number;
  y: number;
}

/**
 * For each of the first layers the piece in which it differs from the one before, the first from an empty frame. The mark
 * follows below, at `height`.
 */
export interface DrawnLayers {
  pieces: DrawnPiece[];
  height: number;
}

/** Where each layer differs from the one before, in whole pixels of the frame and between two lines of the proof. */
function changedBoxes(layers: readonly Layer[], { playW, playH }: OverlayOutput, spread: number): Box[] {
  const parts = layers.map(partsOf);
  return layers.map(({ reach }, at) => {
    const changed = changedBox(parts[at]!, parts[at - 1] ?? [], { reach, spread });
    const top = Math.max(0, Math.floor(changed?.y ?? 0));
    const end = Math.min(playH, Math.ceil(changed ? changed.y + changed.height : 0));
    // A layer without any box, or outside the frame, still needs its empty picture.
    if (!changed || end <= top) return { ...onProofLines(0, 1, playW), y: 0, height: 1 };
    return { ...onProofLines(changed.x, changed.x + changed.width, playW), y: top, height: end - top };
  });
}

/** Draws layers beside and below each other: a capture costs nearly the same for many as for one. */
export async function drawLayers(request: DrawRequest): Promise<DrawnLayers> {
  const { out, states, mark, maxRows, spread, ...pictures } = request;
  clearPage();
  const layers = states.map((state) => layerOf(out, state, pictures));
  const cells = layers.map(({ wrapper }) => stageCell(out, wrapper));
  document.body.append(...cells.map(({ cell }) => cell));
  // Text asks for its fonts only once it is laid out.
  document.body.getBoundingClientRect();
  await fontsSettled();
  const texts = layers.filter(({ text }) => text);
  breakRows(texts);
  // All at once: each one by itself would have the page laid out anew.
  settleText(texts, out);
  for (const { place } of layers) await place?.();

  const boxes = changedBoxes(layers, out, spread);
  const places = onShelves(boxes, out.playW, maxRows - MARK_PX);
  for (const [at, { x, y }] of places.entries()) cells[at]!.show(boxes[at]!, x, y);
  for (const { cell } of cells.slice(places.length)) cell.remove();

  const height = Math.max(...places.map((place) => place.y + place.height));
  const strip = element('div', 'mark', { top: `${height}px` });
  for (const white of markSquares(mark)) {
    const square = element('div', '', { width: MARK_PX, height: MARK_PX });
    square.style.background = white ? '#fff' : '#000';
    strip.append(square);
  }
  // The mark is added last, so a capture that shows it also shows every layer in its final place.
  document.body.append(strip);
  return { pieces: places.map(({ x, y }, at) => ({ box: boxes[at]!, x, y })), height };
}
