import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { element } from './nodes.ts';

type Play = Pick<OverlayOutput, 'playW' | 'playH'>;

/**
 * The page's one stage, empty and in the size of the output's frame. A new element for every draw: on a used one the
 * browser paints over old pixels, which leaves traces at the edges of what changed.
 */
export function emptyStage({ playW, playH }: Play): HTMLElement {
  for (const part of document.querySelectorAll('body > :not(script)')) part.remove();
  const stage = element('div', 'phone', { width: playW, height: playH });
  stage.id = 'stage';
  document.body.append(stage);
  return stage;
}

/** A window of `height` rows onto a stage of its own, from row `top` on. */
export function stageRows({ playW, playH }: Play, top: number, height: number) {
  const cell = element('div', 'cell', { width: playW, height });
  const stage = element('div', 'phone', { width: playW, height: playH, top: `${-top}px` });
  cell.append(stage);
  return { cell, stage };
}
