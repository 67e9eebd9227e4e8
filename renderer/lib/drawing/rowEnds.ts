import type { LookNode } from '../../../shared/caption/lookBox.ts';
import { withTexts } from '../../../shared/caption/withRows.ts';
import { RENDER_H, RENDER_W } from '../../../shared/looks/lookKeys.ts';
import { draw, element } from './nodes.ts';

/** Has no width and the size of the plain text, so it tells where the last row is whatever the last word looks like. */
const END_MARK = '\n';
/** Rows are further apart, as a part of a letter's height, and the spaces of one row closer. */
const SAME_ROW = 0.3;

/** "Twenty-five" would end a row within the word, where no space can be made a line break. */
const withWholeWords = (text: string): string => text.replace(/[-‐–—/](?=\S)/g, '$&\u2060');

interface Gap {
  isSpace: boolean;
  top: number;
  height: number;
}

/** The spaces of a text, the line breaks that somebody typed, and its end. */
function gapsOf(box: HTMLElement): Gap[] {
  const texts = document.createTreeWalker(box, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  const gaps: Gap[] = [];
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    for (const { 0: gap, index } of text.data.matchAll(/[ \n]/g)) {
      range.setStart(text, index);
      range.setEnd(text, index + 1);
      const { top, height } = range.getBoundingClientRect();
      gaps.push({ isSpace: gap === ' ', top, height });
    }
  }
  return gaps;
}

function spacesAtRowEnds(gaps: readonly Gap[]): number[] {
  const endsRow = ({ top, height }: Gap, at: number): boolean =>
    at < gaps.length - 1 && gaps[at + 1]!.top - top > SAME_ROW * height;
  return gaps
    .flatMap((gap, at) => (gap.isSpace ? endsRow(gap, at) : []))
    .flatMap((ends, space) => (ends ? space : []));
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
    const box = draw(withTexts({ ...node, style: { ...node.style, transform: 'none' } }, withWholeWords));
    box.append(END_MARK);
    return box;
  });
  frame.append(...boxes);
  document.body.append(frame);
  const gaps = boxes.map(gapsOf);
  frame.remove();
  return gaps.map(spacesAtRowEnds);
}
