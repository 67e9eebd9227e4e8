import type { Unsubscribe } from '../types.ts';

const ASK_EVERY_MS = 3000;
/** Counted in timer ticks, because the clock also advances while the computer sleeps. */
const MOST_MISSED = 5;

/**
 * The close button reaches us only through the page, so the window of a page that hangs could never be closed.
 * Calls `onSilent` when the page has long not answered, and counts anew once that has settled.
 */
export function watchAnswers(ask: () => Promise<unknown>, onSilent: () => Promise<void>): Unsubscribe {
  let isWaiting = false;
  let missed = 0;
  const answered = () => {
    isWaiting = false;
  };
  const timer = setInterval(async () => {
    if (!isWaiting) {
      isWaiting = true;
      missed = 0;
      ask().then(answered, answered);
    } else if (++missed === MOST_MISSED) {
      await onSilent();
      missed = 0;
    }
  }, ASK_EVERY_MS).unref();
  return () => clearInterval(timer);
}
