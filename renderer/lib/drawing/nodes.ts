import type { LookNode } from '../../../shared/caption/lookBox.ts';
import { cssName, cssValue, type Style } from '../../../shared/looks/style.ts';

export function applyStyle(element: HTMLElement, style: Style = {}): void {
  for (const [property, value] of Object.entries(style))
    if (value !== undefined) element.style.setProperty(cssName(property), cssValue(property, value));
}

export function element(tag: 'div' | 'span', className = '', style?: Style): HTMLElement {
  const made = document.createElement(tag);
  made.className = className;
  applyStyle(made, style);
  return made;
}

/** The drawn form of a look's node; everything inside a box is inline. */
export function draw(node: LookNode, tag: 'div' | 'span' = 'div'): HTMLElement {
  const made = element(tag, node.className, node.style);
  made.append(...node.children.map((child) => (typeof child === 'string' ? child : draw(child, 'span'))));
  return made;
}
