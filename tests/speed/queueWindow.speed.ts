// The Edit queue with 500 clips in the real window: from a press to the end of the frame that shows it, which takes
// in the store, React, style, layout and paint, in time of the page's thread. Each must fit into one display frame (16 ms).
import { launchApp } from '../drivers/app.ts';
import { startBackend } from '../drivers/backend.ts';
import { percentile, timeStamps } from '../drivers/window/frameCosts.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const FRAME_MS = 16;
const CLIPS = 500;

const backend = await startBackend();
const { email, password } = await backend.createAccount();
const { path } = await spokenFootage({ seconds: 20, width: 160, height: 90 });
const app = await launchApp({
  env: { LUMVEX_API_ORIGIN: backend.origin, LUMVEX_ADMIN_EMAIL: email, LUMVEX_ADMIN_PASSWORD: password },
});

/** Runs in the page. */
async function pressAll(): Promise<void> {
  const timed = async (name: string, press: () => void) => {
    await new Promise((resolve) =>
      requestAnimationFrame(() => {
        console.timeStamp(name);
        press();
        // A message is taken only when the frame is drawn.
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = resolve;
        port2.postMessage(null);
      }),
    );
    console.timeStamp('drawn');
    // What the stage loads for one press is no part of the next.
    await new Promise((resolve) => setTimeout(resolve, 80));
  };
  const element = (selector: string) => document.querySelector<HTMLElement>(selector)!;
  const key = (target: Element, name: string) => () =>
    target.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true }));

  for (let i = 0; i < 15; i++) {
    const row = element(`aside li:nth-child(${2 + (i % 4)})`);
    await timed('select', () => row.querySelector('button')!.click());
    await timed('step the playhead', key(document.body, 'ArrowRight'));
    await timed('split', key(document.body, 's'));
    await timed('remove', () => row.querySelector<HTMLElement>(':scope > button:last-child')!.click());
    await timed('put back', () => element('[role=status] button').click());
    await timed('resize the column', key(element('[role=separator]'), i % 2 ? 'ArrowLeft' : 'ArrowRight'));
    await timed('leave the list', () => element('[role=tab]:first-child').click());
    await timed('show the list', () => element('[role=tab]:last-child').click());
  }
}

try {
  const { page } = app;
  // Not by accessible names: asking for one makes the browser keep its accessibility tree, which slows every frame.
  await (await page.waitForSelector('header button::-p-text(Edit)'))!.click();
  app.dialogs.open(...Array<string>(CLIPS).fill(path));
  await (await page.waitForSelector('::-p-text(Add videos)'))!.click();
  await page.waitForSelector(`::-p-text(${CLIPS})`, { timeout: 200_000 });
  const stamps = await timeStamps(page, () => page.evaluate(pressAll));
  for (const action of new Set(stamps.map(({ name }) => name))) {
    if (action === 'drawn') continue;
    const times = stamps.flatMap(({ name, ms }, i) => (name === action ? [stamps[i + 1]!.ms - ms] : []));
    console.log(
      `${action}: ${(percentile(times, 0.5) / FRAME_MS).toFixed(2)} of a frame with ${CLIPS} clips (at most 1)`,
    );
  }
} finally {
  await app.close();
  await backend.remove();
}
