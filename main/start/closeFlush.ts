import type { CancellableEvent, DesktopWindow } from '../../desktop/types.ts';
import { errorText } from '../../shared/general/errorText.ts';
import { getLogger } from '../logging/logger.ts';
import type { RequestFlush } from './rendererFlush.ts';

type ClosingWindow = Pick<DesktopWindow, 'close' | 'isDestroyed'>;

/** Holds a window's close until its page has written its saves, then closes it once, unless the page has a question. */
export function createCloseFlush({
  flush,
  isQuitting,
}: {
  flush: RequestFlush;
  isQuitting: () => boolean;
}): (event: CancellableEvent, window: ClosingWindow) => void {
  const waiting = new WeakSet<ClosingWindow>();
  const passing = new WeakSet<ClosingWindow>();

  const ask = () => {
    try {
      return flush(true);
    } catch (error) {
      getLogger('main').error(`could not ask the renderer to flush before a close: ${errorText(error)}`);
      return null;
    }
  };

  return (event, window) => {
    if (isQuitting()) return;
    // The second close, which we asked for ourselves once the saves were written.
    if (passing.delete(window)) return;
    if (waiting.has(window)) {
      event.preventDefault();
      return;
    }
    const flushed = ask();
    if (!flushed) return;
    event.preventDefault();
    waiting.add(window);
    void flushed.then((staysOpen) => {
      waiting.delete(window);
      if (staysOpen || window.isDestroyed()) return;
      passing.add(window);
      window.close();
    });
  };
}
