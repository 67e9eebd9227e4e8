import type { BrowserPage } from '../browser/windowBrowser.ts';

interface Size {
  width: number;
  height: number;
}

export async function setWindowState(
  { browser, targetId }: BrowserPage,
  windowState: 'normal' | 'minimized',
) {
  const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId });
  await browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
}

/** Browsers know no least size, so a window that was made smaller is set back when the pulling ends. */
export async function keepLeastSize({ browser, targetId }: BrowserPage, least: Size): Promise<void> {
  const { windowId, bounds } = await browser.send('Browser.getWindowForTarget', { targetId });
  const { width = 0, height = 0, windowState } = bounds;
  if (windowState !== 'normal' || (width >= least.width && height >= least.height)) return;
  await browser.send('Browser.setWindowBounds', {
    windowId,
    bounds: { width: Math.max(width, least.width), height: Math.max(height, least.height) },
  });
}
