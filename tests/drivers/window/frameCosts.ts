/*
 * Measures how much time the page's thread spends on each animation frame while a pointer gesture
 * plays, and prints the median and 95th percentile against a frame budget. The gesture runs inside
 * the page and stamps the trace once a frame; the stamps are read back from the recorded trace,
 * and the gaps between neighbours are the costs. For a drag, a real mouse press comes first and
 * the synthetic moves follow while the button is down.
 */
import type { Page } from 'puppeteer-core';
import { pointOn } from './editedClip.ts';

const FRAME_MS = 16;
export const FRAMES = 180;
export const RULER = '[aria-label="Scrub the timeline"]';

/** What the pointer does in each frame; without either, it rests. */
interface Gesture {
  frames: number;
  at?: { x: number; y: number };
  /** It swings between these distances from `at`. */
  drag?: [number, number];
  /** Ctrl+wheel, turning round after so many frames. */
  wheel?: number;
}

/** Runs in the page. */
export async function perform({ frames, at = { x: 0, y: 0 }, drag, wheel }: Gesture): Promise<void> {
  const dock = document.querySelector('[role=group][aria-label=Timeline]')!;
  // Runs once more than `frames`, because 181 stamps are needed to bound 180 intervals.
  for (let frame = 0; frame <= frames; frame++) {
    await new Promise(requestAnimationFrame);
    console.timeStamp('frame');
    // The sine is mapped to 0..1, so the swing stays within `drag`: with [0, 100], frame 0 is at
    // 50, and one full swing takes about 94 frames.
    const dx = drag ? drag[0] + ((drag[1] - drag[0]) * (1 + Math.sin(frame / 15))) / 2 : 0;
    const event = { bubbles: true, cancelable: true, clientX: at.x + dx, clientY: at.y };
    if (drag) window.dispatchEvent(new PointerEvent('pointermove', { ...event, pointerId: 1 }));
    if (!wheel) continue;
    // With `wheel` at 30, frames 0 to 29 send -100, frames 30 to 59 send 100, and so on.
    const deltaY = Math.floor(frame / wheel) % 2 ? 100 : -100;
    dock.dispatchEvent(new WheelEvent('wheel', { ...event, ctrlKey: true, deltaY }));
  }
}

/** Each `console.timeStamp` while `act` runs: when it came on the clock of the page's thread, in milliseconds. */
export async function timeStamps(
  page: Page,
  act: () => Promise<unknown>,
): Promise<{ name: string; ms: number }[]> {
  await page.tracing.start({ categories: ['-*', 'devtools.timeline'] });
  await act();
  const trace = JSON.parse(Buffer.from((await page.tracing.stop())!).toString());
  // `tts` is the thread's own clock, in microseconds.
  return (trace.traceEvents as { name: string; tts: number; args: { data: { message: string } } }[])
    .filter(({ name }) => name === 'TimeStamp')
    .map(({ tts, args }) => ({ name: args.data.message, ms: tts / 1000 }))
    .sort((a, b) => a.ms - b.ms);
}

export async function frameCosts(page: Page, gesture: Gesture): Promise<number[]> {
  // Puppeteer sends `perform` as source text, so its body can use nothing from this module's
  // scope.
  const marks = await timeStamps(page, () => page.evaluate(perform, gesture));
  // `slice(1)` shifts the index by one, so `marks[i]` is the stamp just before.
  return marks.slice(1).map(({ ms }, i) => ms - marks[i]!.ms);
}

/**
 * Of 180 times, a share of 0.95 picks index 171 of the sorted copy; the minimum keeps a share of 1
 * on the last entry. `times` must not be empty.
 */
export const percentile = (times: readonly number[], share: number) =>
  times.toSorted((a, b) => a - b)[Math.min(times.length - 1, Math.floor(times.length * share))]!;

export function report(name: string, times: readonly number[], limitMs = FRAME_MS): void {
  const high = percentile(times, 0.95);
  const figures = `median ${percentile(times, 0.5).toFixed(1)} ms, 95th percentile ${high.toFixed(1)} ms`;
  console.log(`${name.padEnd(36)} ${figures} = ${(high / limitMs).toFixed(2)} of ${limitMs} ms`);
}

export async function whileDragging<T>(
  page: Page,
  selector: string,
  drag: [number, number],
  run: (page: Page, gesture: Gesture) => Promise<T>,
): Promise<T> {
  const at = await pointOn(page, selector);
  await page.mouse.move(at.x, at.y);
  await page.mouse.down();
  const result = await run(page, { frames: FRAMES, at, drag });
  await page.keyboard.press('Escape');
  await page.mouse.up();
  return result;
}
