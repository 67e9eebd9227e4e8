/** npm passes Ctrl+C on, though the terminal has sent it to everybody: sooner it is the same press. */
const SAME_PRESS_MS = 300;
/** Later it asks anew: the person may have kept the window and worked on. */
const SECOND_PRESS_MS = 10_000;

interface Signalled {
  on(signal: 'SIGINT' | 'SIGTERM' | 'SIGHUP', listener: () => void): unknown;
}

/** `closeWindows` may ask about work, `end` ends the app without a question. */
export function hearSignals(source: Signalled, closeWindows: () => void, end: () => void): void {
  for (const signal of ['SIGTERM', 'SIGHUP'] as const) source.on(signal, end);
  let pressedAt = Number.NEGATIVE_INFINITY;
  source.on('SIGINT', () => {
    const sinceMs = performance.now() - pressedAt;
    if (sinceMs < SAME_PRESS_MS) return;
    pressedAt = performance.now();
    if (sinceMs < SECOND_PRESS_MS) return end();
    console.log('Closing. The window may ask about your work; Ctrl+C again ends it without a question.');
    closeWindows();
  });
}
