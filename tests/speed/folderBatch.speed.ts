// A Folder batch in the real window, against the same exports one after another.
import { click } from '../drivers/window/editorWindow.ts';
import { MAIN_BUTTON, openExportWindow } from '../drivers/window/exportWindow.ts';
import { INTERVIEW } from '../fixtures/interview.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const IS_FULL = process.env.TESSARY_SPEED_FULL === '1';
const VIDEOS = IS_FULL ? 4 : 3;
const SECONDS = IS_FULL ? 12 : 6;

// Each differs by a frame, so that no export finds another's transcript or framing in the cache.
const videos: string[] = [];
for (let i = 0; i <= 2 * VIDEOS; i++)
  videos.push(
    (await spokenFootage({ sentences: INTERVIEW.slice(0, SECONDS / 3), seconds: SECONDS + i / 25 })).path,
  );

const desk = await openExportWindow({ usualPriority: true });
const { page } = desk.app();
page.setDefaultTimeout(0);

/** Seconds from the confirmed dialog to the end of the batch. */
async function timeBatch(paths: readonly string[]): Promise<number> {
  await desk.app().drop('aside ::-p-text(Add clips)', ...paths);
  await desk.confirmExport();
  const startedAt = performance.now();
  await page.waitForSelector(`${MAIN_BUTTON}::-p-text(Batch complete)`);
  return (performance.now() - startedAt) / 1000;
}

try {
  await click(page, 'Edit');
  await (await page.waitForSelector('[role=tab]::-p-text(Videos)'))!.click();
  await click(page, 'Folder');
  // The first export opens the pages that draw the captions, and its video stays on the stage.
  await timeBatch(videos.splice(0, 1));
  let oneByOne = 0;
  for (const path of videos.splice(0, VIDEOS)) oneByOne += await timeBatch([path]);
  const batch = await timeBatch(videos);
  if (desk.ledger().some((job) => job.includes('refunded'))) throw new Error('An export failed.');
  console.log(`${VIDEOS} videos of ${SECONDS} s one after another: ${oneByOne.toFixed(1)} s`);
  console.log(`as a batch: ${batch.toFixed(1)} s, ${(batch / oneByOne).toFixed(2)} times that (at most 1.1)`);
} finally {
  await desk[Symbol.asyncDispose]();
}
