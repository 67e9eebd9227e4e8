import type { LookNode } from '../../../shared/caption/lookBox.ts';
import { RENDER_H, RENDER_W } from '../../../shared/looks/lookKeys.ts';
import { draw, element } from './nodes.ts';

/** Has no width and the size of the plain text, so it tells where the last row is whatever the last word looks like. */
const END_MARK = '\u200b';
/** Rows are further apart, as a part of a letter's height, and the spaces of one row closer. */
const SAME_ROW = 0.3;

/** The place of each space of a text, and of its end. */
function spacePlaces(box: HTMLElement): DOMRect[] {
  const texts = document.createTreeWalker(box, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  const places: DOMRect[] = [];
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    for (const { index } of text.data.matchAll(/[ \u200b]/g)) {
      range.setStart(text, index);
      range.setEnd(text, index + 1);
      places.push(range.getBoundingClientRect());
    }
  }
  return places;
}

/**
 * Which spaces of each caption or title, counted from its first, the browser ends a row with in a frame's full size. All
 * are laid out at once: one by one they would take as long as drawing them.
 */
export function rowEnds(nodes: readonly LookNode[]): (readonly number[])[] {
  const frame = element('div', 'phone', {
    ...{ position: 'fixed', left: '0', top: '0', width: RENDER_W, height: RENDER_H },
    ...{ visibility: 'hidden', contain: 'strict' },
  });
  const boxes = nodes.map((node) => {
    const box = draw({ ...node, style: { ...node.style, transform: 'none' } });
    box.append(END_MARK);
    return box;
  });
  frame.append(...boxes);
  document.body.append(frame);
  const places = boxes.map(spacePlaces);
  frame.remove();
  return places.map((spaces) =>
    spaces.flatMap(({ top, height }, space) => {
      const next = spaces[space + 1];
      return next && next.top - top > SAME_ROW * height ? space : [];
    }),
  );
}
