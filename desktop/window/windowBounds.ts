import type { BrowserPage } from '../browser/windowBrowser.ts';

interface Size {
  width: number;
  height: number;
}

/** Only a minimised window: setting a maximised one back would shrink it. */
export async function restoreWindow({ browser, targetId }: BrowserPage): Promise<void> {
  const { windowId, bounds } = await browser.send('Browser.getWindowForTarget', { targetId });
  if (bounds.windowState === 'minimized')
    await browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
}

/** The browser has no minimum window size, so a window that is too small is enlarged once resizing ends. */
export async function keepLeastSize({ browser, targetId }: BrowserPage, least: Size): Promise<void> {
  const { windowId, bounds } = await browser.send('Browser.getWindowForTarget', { targetId });
  const { width = 0, height = 0, windowState } = bounds;
  if (windowState !== 'normal' || (width >= least.width && height >= least.height)) return;
  await browser.send('Browser.setWindowBounds', {
    windowId,
    bounds: { width: Math.max(width, least.width), height: Math.max(height, least.height) },
  });
}
