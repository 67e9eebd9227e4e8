// Makes the README's pictures with the real window and engine: the window at work, and frames of five exports.
import { execFileSync } from 'node:child_process';
import sharp from 'sharp';
import { click } from '../drivers/window/editorWindow.ts';
import { CARD, openExportWindow } from '../drivers/window/exportWindow.ts';
import { filmStudio } from './filmStudio.ts';

/**
 * The turns alternate between the two hosts. The word "hired" is looked up again below, to pick a
 * line of the transcript.
 */
const TURNS = [
  ['Why do small teams win?'],
  ['We once hired forty people.', 'Nobody knew what to do.', 'It almost ended the company.'],
  ['So what did you change?'],
  ['We kept only one product.', 'Now everybody talks to everybody.', 'That is the whole secret.'],
];
/** A look, and the second of its export that the strip shows. */
const FRAMES = [
  ['Heavy', 1.5],
  ['Comic', 4.2],
  ['Editorial', 7],
  ['Bubble', 9.4],
  ['Block', 13.4],
] as const;
const FRAME = { width: 270, height: 480, gap: 12 };

await using desk = await openExportWindow();
const { page, dialogs } = desk.app();
/**
 * No time limit, for waits whose length depends on how fast the machine works.
 */
const endlessly = { timeout: 0 };
const show = desk.at('Episode 12.mp4');
await filmStudio(TURNS, desk.at('tmp'), show);

await page.setViewport({ width: 1400, height: 900 });
await page.emulateMediaFeatures([{ name: 'prefers-color-scheme', value: 'dark' }]);
await desk.dropClip(show);
await click(page, 'Transcript');
await page.waitForSelector('[role=option]', endlessly);
// It must first appear and then go: waiting only for it to be gone could end at once, before the
// work has begun.
await page.waitForSelector('::-p-text(Following the speaker)', endlessly);
await page.waitForSelector('::-p-text(Following the speaker)', { ...endlessly, hidden: true });

const frames: Buffer[] = [];
for (const [look, second] of FRAMES) {
  const video = desk.at('out', `${look}.mp4`);
  await page.click(`[title="Apply the ${look} look"]`);
  dialogs.save(video);
  await desk.confirmExport();
  // ffmpeg reads the file below, so the loop waits here until the card offers Close.
  await (await page.waitForSelector(`${CARD} button::-p-text(Close)`, endlessly))!.click();
  const grab = ['-v', 'error', '-ss', String(second), '-i', video, '-frames:v', '1', '-c:v', 'png'];
  // The picture comes through standard output; 2 ** 26 bytes (64 MiB) leave far more room than
  // Node's default of 1 MiB.
  const frame = execFileSync('ffmpeg', [...grab, '-f', 'image2', '-'], { maxBuffer: 2 ** 26 });
  frames.push(await sharp(frame).resize(FRAME.width, FRAME.height).toBuffer());
}

const step = FRAME.width + FRAME.gap;
/**
 * Five frames make 5 × 282 - 12 = 1398 wide, as no gap follows the last.
 */
const size = { width: step * frames.length - FRAME.gap, height: FRAME.height };
await sharp({ create: { ...size, channels: 4, background: '#0000' } })
  .composite(frames.map((input, at) => ({ input, left: at * step, top: 0 })))
  .webp({ quality: 88 })
  .toFile('docs/frames.webp');

await page.click('[role=option]::-p-text(hired)');
// Takes the pointer off the line, so that no hover style gets into the picture.
await page.mouse.move(0, 0);
// The click may move the video, and a picture taken while it seeks could show the old frame.
await page.waitForFunction(() => [...document.querySelectorAll('video')].every(({ seeking }) => !seeking));
await sharp(await page.screenshot())
  .webp({ quality: 90 })
  .toFile('docs/window.webp');
