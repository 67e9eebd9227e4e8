import type { Layer } from './layers.ts';

export interface Extent {
  top: number;
  bottom: number;
}

/** How far up and down layers on their stages reach, with so many times the room that their ink may take. */
export function extentOf(layers: readonly Layer[], spread: number): Extent {
  const extent = { top: Number.POSITIVE_INFINITY, bottom: Number.NEGATIVE_INFINITY };
  for (const { wrapper, reach } of layers) {
    const stageTop = wrapper.parentElement!.getBoundingClientRect().top;
    for (const part of [wrapper, ...wrapper.querySelectorAll('*')]) {
      const { top, bottom, width, height } = part.getBoundingClientRect();
      if (width === 0 && height === 0) continue;
      extent.top = Math.min(extent.top, top - stageTop - reach * spread);
      extent.bottom = Math.max(extent.bottom, bottom - stageTop + reach * spread);
    }
  }
  return extent;
}
