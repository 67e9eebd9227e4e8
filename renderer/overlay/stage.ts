import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { element } from './nodes.ts';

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
    },
  };
}
