import type { Page } from 'puppeteer-core';
import type { useEditor } from '../../../renderer/store/editor/useEditor.ts';
import { storeWith } from './storeWith.ts';

export const CUT_ROW = '[data-row=cut]';
export const SPEAKER_LANE = '[data-row=talking]';
export const FRAME_LANE = '[data-row=frame]';

/** No control leads to the mode, so it is set on the editor's store. */
export async function enterStreet(page: Page): Promise<void> {
  const editor = await storeWith<typeof useEditor>(page, 'setMode');
  await editor.evaluate((store) => store.getState().setMode('street'));
  await page.waitForSelector('::-p-text(Drop your interviews to see the cut.)');
}

/** Where a row shows a second of the cut; the whole cut must be in view. */
export async function pointOn(page: Page, row: string, masterSec: number, lengthSec: number) {
  const { x, y, width, height } = (await (await page.waitForSelector(row))!.boundingBox())!;
  return { x: x + (width * masterSec) / lengthSec, y: y + height / 2 };
}
