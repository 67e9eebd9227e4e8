import type { Box } from '../../shared/general/box.ts';
import type { Layer } from './layers.ts';

/** An element of a layer, in page pixels of its stage. */
export interface Part {
  element: HTMLElement;
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export function partsOf({ wrapper }: Pick<Layer, 'wrapper'>): Part[] {
  const stage = wrapper.parentElement!.getBoundingClientRect();
  return [wrapper, ...wrapper.querySelectorAll<HTMLElement>('*')].map((element) => {
    const { left, top, right, bottom } = element.getBoundingClientRect();
    return {
      ...{ element, left: left - stage.left, right: right - stage.left },
      ...{ top: top - stage.top, bottom: bottom - stage.top },
    };
  });
}

export const hasSize = ({ left, top, right, bottom }: Part): boolean => right > left || bottom > top;

const isSame = (a: Part, b: Part): boolean =>
  a.left === b.left &&
  a.top === b.top &&
  a.right === b.right &&
  a.bottom === b.bottom &&
  a.element.style.cssText === b.element.style.cssText &&
  a.element.className === b.element.className &&
  a.element.textContent === b.element.textContent;

/** The parts of two pictures that look different; what is inside a changed one may have changed with it. */
function changedParts(parts: readonly Part[], before: readonly Part[]): Part[] {
  if (parts.length !== before.length) return [...before, ...parts];
  const changed = new Set<Element | null>();
  return parts.flatMap((part, at) => {
    if (!changed.has(part.element.parentElement) && isSame(part, before[at]!)) return [];
    changed.add(part.element);
    return [before[at]!, part];
  });
}

const pen = document.createElement('canvas').getContext('2d')!;

/** How far a text's letters reach above and below the middle of its line. */
function lettersOf(
  text: string,
  { fontStyle, fontWeight, fontSize, fontFamily }: CSSStyleDeclaration,
): [above: number, below: number] {
  // The style's own "font" is empty wherever it has more settings than these.
  pen.font = `${fontStyle} ${fontWeight} ${fontSize} ${fontFamily}`;
  const size = pen.measureText(text);
  const middle = (size.fontBoundingBoxAscent - size.fontBoundingBoxDescent) / 2;
  return [size.actualBoundingBoxAscent - middle, size.actualBoundingBoxDescent + middle];
}

const holdsText = ({ childNodes }: HTMLElement): boolean =>
  [...childNodes].some((node) => node.nodeType === Node.TEXT_NODE && node.textContent!.trim() !== '');

/** The rows in which an element itself draws, without its shadows: letters take less than their line. */
function drawnRows({ element, top, bottom }: Part): [top: number, bottom: number] | null {
  const style = getComputedStyle(element);
  const isFilled = style.backgroundColor !== 'rgba(0, 0, 0, 0)' || style.backgroundImage !== 'none';
  if (isFilled || element instanceof HTMLImageElement) return [top, bottom];
  if (!holdsText(element)) return null;
  if (element.getClientRects().length > 1) return [top, bottom];
  // biome-ignore lint/performance/useDomNodeTextContent: capitals that only the style makes are taller.
  const [above, below] = lettersOf(element.innerText, style);
  const scale = (bottom - top) / element.offsetHeight;
  return [(top + bottom) / 2 - above * scale, (top + bottom) / 2 + below * scale];
}

/** Letters may stand out of their boxes a little. */
const SLACK_PX = 6;

/**
 * Where a layer's picture differs from the one before, or from an empty one. `reach` is how far strokes and shadows go,
 * and `spread` widens it, for ink that goes farther than its look tells.
 */
export function changedBox(
  parts: readonly Part[],
  before: readonly Part[],
  { reach, spread }: { reach: number; spread: number },
): Box | null {
  const drawn = changedParts(parts, before).flatMap((part) => {
    const rows = hasSize(part) ? drawnRows(part) : null;
    return rows ? [{ left: part.left, right: part.right, top: rows[0], bottom: rows[1] }] : [];
  });
  if (drawn.length === 0) return null;
  const around = (reach + SLACK_PX) * spread;
  const x = Math.min(...drawn.map(({ left }) => left)) - around;
  const y = Math.min(...drawn.map(({ top }) => top)) - around;
  return {
    ...{ x, y },
    width: Math.max(...drawn.map(({ right }) => right)) + around - x,
    height: Math.max(...drawn.map(({ bottom }) => bottom)) + around - y,
  };
}
