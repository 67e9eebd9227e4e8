// The Edit queue with 500 clips in the real window: from a press to the end of the frame that shows it, which takes
// in the store, React, style, layout and paint. Each must fit into one display frame (16 ms).
import { launchApp } from '../drivers/app.ts';
import { startBackend } from '../drivers/backend.ts';
import { click } from '../drivers/window/editorWindow.ts';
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
async function measure(): Promise<Record<string, number[]>> {
  const times: Record<string, number[]> = {};
  const timed = async (name: string, press: () => void) => {
    const ms = await new Promise<number>((resolve) =>
      requestAnimationFrame(() => {
        const start = performance.now();
        press();
        // A message is taken only when the frame is drawn.
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => resolve(performance.now() - start);
        port2.postMessage(null);
      }),
    );
    times[name] = [...(times[name] ?? []), ms];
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
  return times;
}

try {
  const { page } = app;
  await click(page, 'Edit');
  app.dialogs.open(...Array<string>(CLIPS).fill(path));
  await click(page, 'Add videos');
  await page.waitForSelector(`::-p-text(${CLIPS})`, { timeout: 200_000 });
  for (const [name, times] of Object.entries(await page.evaluate(measure))) {
    const median = times.toSorted((a, b) => a - b)[times.length >> 1]!;
    console.log(`${name}: ${(median / FRAME_MS).toFixed(2)} of a frame with ${CLIPS} clips (at most 1)`);
  }
} finally {
  await app.close();
  await backend.remove();
}
