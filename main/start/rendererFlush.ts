import { getLogger } from '../logging/logger.ts';

const QUIT_FLUSH_MS = 1500;

/** `staysOpen`: the page has a question, and closes its window itself once that is answered. */
export type FlushListener = (flushId: number, staysOpen: boolean) => void;

interface FlushSettings {
  /** False when there is nobody to ask. */
  send: (flushId: number, mayAsk: boolean) => boolean;
  /** Calls the listener with the id of each acknowledgement, until the answer is called. */
  onAck: (listener: FlushListener) => () => void;
  timeoutMs?: number;
}

/**
 * Asks the page to write its saves; null when there was nobody to ask. Only where it `mayAsk` can the page keep its
 * window open, which the promise then answers. It never fails.
 */
export type RequestFlush = (mayAsk: boolean) => Promise<boolean> | null;

export function createRendererFlush({ send, onAck, timeoutMs = QUIT_FLUSH_MS }: FlushSettings): RequestFlush {
  let lastId = 0;
  return (mayAsk) => {
    const id = ++lastId;
    let settle = (_staysOpen: boolean) => {};
    const settled = new Promise<boolean>((resolve) => {
      settle = resolve;
    });
    const stopListening = onAck((acknowledged, staysOpen) => {
      if (acknowledged === id) finish(staysOpen);
    });
    const timer = setTimeout(() => {
      getLogger('main').warn(
        `the renderer did not confirm its saves within ${timeoutMs} ms; going on without them`,
      );
      finish();
    }, timeoutMs);
    function finish(staysOpen = false) {
      clearTimeout(timer);
      stopListening();
      settle(staysOpen);
    }
    let asked = false;
    try {
      asked = send(id, mayAsk);
    } finally {
      if (!asked) finish();
    }
    return asked ? settled : null;
  };
}
