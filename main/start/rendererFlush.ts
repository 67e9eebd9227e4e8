import { getLogger } from '../logging/logger.ts';

const QUIT_FLUSH_MS = 1500;

interface FlushSettings {
  /** False when there is nobody to ask. */
  send: (flushId: number) => boolean;
  /** Calls the listener with the id of each acknowledgement, until the answer is called. */
  onAck: (listener: (flushId: number) => void) => () => void;
  timeoutMs?: number;
}

/** Asks the page to write its saves; null when there was nobody to ask. The promise never fails. */
export type RequestFlush = () => Promise<void> | null;

export function createRendererFlush({ send, onAck, timeoutMs = QUIT_FLUSH_MS }: FlushSettings): RequestFlush {
  let lastId = 0;
  return () => {
    const id = ++lastId;
    let settle = () => {};
    const settled = new Promise<void>((resolve) => {
      settle = resolve;
    });
    const stopListening = onAck((acknowledged) => {
      if (acknowledged === id) finish();
    });
    const timer = setTimeout(() => {
      getLogger('main').warn(
        `the renderer did not confirm its saves within ${timeoutMs} ms; going on without them`,
      );
      finish();
    }, timeoutMs);
    function finish() {
      clearTimeout(timer);
      stopListening();
      settle();
    }
    let asked = false;
    try {
      asked = send(id);
    } finally {
      if (!asked) finish();
    }
    return asked ? settled : null;
  };
}
