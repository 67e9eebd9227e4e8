/** An element's size in pixels, changed in place so that frame loops can read it without a render. */
export interface ElementBox {
  w: number;
  h: number;
}

/** Keeps `box` at the element's size, starting at once. Returns the function that stops it. */
export function observeElementBox(element: Element, box: ElementBox, onResize?: () => void): () => void {
  Object.assign(box, { w: element.clientWidth, h: element.clientHeight });
  const observer = new ResizeObserver((entries) => {
    const { width, height } = entries.at(-1)!.contentRect;
    Object.assign(box, { w: width, h: height });
    onResize?.();
  });
  observer.observe(element);
  return () => observer.disconnect();
}
