/** npm passes Ctrl+C on, though the terminal has sent it to everybody: sooner it is the same press. */
const SAME_PRESS_MS = 300;
/** Later it asks anew: the person may have kept the window and worked on. */
const SECOND_PRESS_MS = 10_000;

interface Signalled {
  on(signal: 'SIGINT' | 'SIGTERM' | 'SIGHUP', listener: () => void): unknown;
}

/** `closeWindows` may ask about work, `end` ends the app without a question. */
export function hearSignals(source: Signalled, closeWindows: () => void, end: () => void): void {
  let isEnding = false;
  const endNow = () => {
    isEnding = true;
    end();
  };
  const askFirst = () => {
    // A logout sends SIGTERM, then SIGHUP: closed now, the page would lose the saves that the end waits for.
    if (!isEnding) closeWindows();
  };
  source.on('SIGTERM', endNow);
  // Whoever closes the terminal may not think of the work in the window. Windows leaves no time for a question.
  source.on('SIGHUP', process.platform === 'win32' ? endNow : askFirst);
  let pressedAt = Number.NEGATIVE_INFINITY;
  source.on('SIGINT', () => {
    const sinceMs = performance.now() - pressedAt;
    if (sinceMs < SAME_PRESS_MS) return;
    pressedAt = performance.now();
    if (sinceMs < SECOND_PRESS_MS) return endNow();
    console.log('Closing. The window may ask about your work; Ctrl+C again ends it without a question.');
    askFirst();
  });
}
