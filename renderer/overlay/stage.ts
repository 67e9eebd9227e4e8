import { PROOF_COLOUR, proofColumns } from '../../shared/caption/paintProof.ts';
import type { Box } from '../../shared/general/box.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { applyStyle, element } from '../lib/drawing/nodes.ts';

type Play = Pick<OverlayOutput, 'playW' | 'playH'>;

/**
 * Every draw gets new elements: on used ones the browser paints over old pixels, which leaves traces at the edges of
 * what changed.
 */
export function clearPage(): void {
  for (const part of document.querySelectorAll('body > :not(script)')) part.remove();
}

/** An empty stage in the size of the output's frame. */
export const emptyStage = ({ playW, playH }: Play): HTMLElement =>
  element('div', 'phone', { width: playW, height: playH });

/** The lines of `paintProof` over a piece of the stage, as the shadows of one line just outside of it. */
const proofLines = ({ x, y, width, height }: Box): HTMLElement =>
  element('div', 'proof', {
    top: `${y}px`,
    height,
    boxShadow: proofColumns(width)
      .map((column) => `${x + column + 1}px 0 ${PROOF_COLOUR}`)
      .join(),
  });

/** A window onto a stage of its own that holds one layer. */
export function stageCell(play: Play, layer: HTMLElement) {
  const cell = element('div', 'cell', { width: play.playW, height: play.playH });
  const stage = emptyStage(play);
  stage.append(layer);
  cell.append(stage);
  return {
    cell,
    /** Shows a piece of the stage at a place of the page. */
    show(piece: Box, left: number, top: number) {
      const { x, y, width, height } = piece;
      applyStyle(cell, { left: `${left}px`, top: `${top}px`, width, height });
      applyStyle(stage, { left: `${-x}px`, top: `${-y}px` });
      // On the stage itself, to share its tiles; only over the piece, or the browser paints the unseen rest too.
      stage.prepend(proofLines(piece));
      // Tiles begin at the first painted pixel, and gradients are dithered by tile: so they begin alike for any piece.
      if (x + y > 0) stage.prepend(proofLines({ x: 0, y: 0, width: 1, height: 1 }));
    },
  };
}
