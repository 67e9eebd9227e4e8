import type { Page, Point } from 'puppeteer-core';

/** Drags files from outside over an element and lets go, through the browser's own drag and drop. */
export async function dropFiles(page: Page, selector: string, files: readonly string[]): Promise<void> {
  const element = await page.waitForSelector(selector);
  const { x, y } = (await element?.clickablePoint()) ?? { x: 0, y: 0 };
  await dropFilesAt(page, { x, y }, files);
}

export async function dropFilesAt(page: Page, { x, y }: Point, files: readonly string[]): Promise<void> {
  const session = await page.createCDPSession();
  const data = { items: [], files: [...files], dragOperationsMask: 1 };
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await session.send('Input.dispatchDragEvent', { type, x, y, data });
  await session.detach();
}
