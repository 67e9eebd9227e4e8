import type { CaptionLook } from '../records/looks.ts';
import { captionBox, type LookNode } from './lookBox.ts';

/**
 * A caption as wide as it gets, with all its words spoken: in the rows that it has then, no word that grows when it lights
 * pushes another one into the next row.
 */
export const widestCaption = (look: CaptionLook, texts: readonly string[]): LookNode =>
  captionBox(look, { words: texts.map((text) => ({ text, active: true })) });

/** The same drawing with other texts in it. */
export const withTexts = (node: LookNode, change: (text: string) => string): LookNode => ({
  ...node,
  children: node.children.map((child) =>
    typeof child === 'string' ? change(child) : withTexts(child, change),
  ),
});

/**
 * A caption or title with line breaks in place of those of its spaces that end a row. Left to the browser, words would
 * change rows while others light, and the plate would stay as wide as a row may be.
 */
export function withRows(node: LookNode, rowEnds: readonly number[]): LookNode {
  let space = 0;
  const broken = (text: string): string =>
    text.replaceAll(' ', () => (rowEnds.includes(space++) ? '\n' : ' '));
  return rowEnds.length > 0 ? withTexts(node, broken) : node;
}
