import { PROOF_COLOUR, proofColumns } from '../../shared/caption/paintProof.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { element } from '../lib/drawing/nodes.ts';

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

/** The lines of `paintProof` over some rows, as the shadows of one line just outside the stage. */
const proofLines = (playW: number, top: number, height: number): HTMLElement =>
  element('div', 'proof', {
    top: `${top}px`,
    height,
    boxShadow: proofColumns(playW)
      .map((column) => `${column + 1}px 0 ${PROOF_COLOUR}`)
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
    showRows(top: number, height: number) {
      cell.style.height = `${height}px`;
      stage.style.top = `${-top}px`;
      // On the stage itself, to share its tiles; only in these rows, or the browser paints the unseen ones too.
      stage.prepend(proofLines(play.playW, top, height));
      // Tiles begin at the first painted row, and gradients are dithered by tile: so they begin alike for any rows.
      if (top > 0) stage.prepend(proofLines(1, 0, 1));
    },
  };
}
