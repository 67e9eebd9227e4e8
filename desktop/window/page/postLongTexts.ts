import type { PageSettings } from './tell.ts';

/**
 * Lets `desktopSend` post long texts to the local server: through the binding, megabytes hold the page for a quarter
 * of a second. What is sent meanwhile waits, so that the order is kept.
 */
export function postLongTexts({ sendUrl }: PageSettings): void {
  const LONG = 100_000;
  const PIECE = 200_000;
  const page = window as unknown as { desktopSend(text: string): void };
  const sendAtOnce = page.desktopSend;
  const encoder = new TextEncoder();
  let tail: Promise<unknown> | null = null;

  /** Not by a timer, which waits a whole second in a minimised window. */
  const nextTurn = () =>
    new Promise((resolve) => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = resolve;
      port2.postMessage(null);
    });

  /** Encodes a piece in each turn; a piece never ends in the middle of a character. */
  const post = async (text: string) => {
    // Bytes, since each blob holds up the page until the browser's main process has taken note of it.
    const pieces: Uint8Array<ArrayBuffer>[] = [];
    for (let at = 0, end = 0; at < text.length; at = end) {
      await nextTurn();
      end = at + PIECE + Number((text.codePointAt(at + PIECE - 1) ?? 0) > 0xffff);
      pieces.push(encoder.encode(text.slice(at, end)));
    }
    await fetch(sendUrl, { method: 'POST', body: new Blob(pieces), credentials: 'include' });
  };

  const deliver = (text: string) =>
    text.length < LONG ? sendAtOnce(text) : post(text).catch(() => sendAtOnce(text));

  page.desktopSend = (text) => {
    if (!tail && text.length < LONG) return sendAtOnce(text);
    const sent = (tail ?? Promise.resolve())
      .then(() => deliver(text))
      .finally(() => {
        if (tail === sent) tail = null;
      });
    tail = sent;
  };
}
