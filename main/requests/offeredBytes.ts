import { randomUUID } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { BoundedMap } from '../../shared/general/boundedMap.ts';

/** Where the window's own server hands out the byte buffers of answers. */
export const BYTES_PATH = '/bytes/';
/** The oldest unfetched buffers are dropped, since a page that was reloaded never fetches them. */
const MOST_WAITING = 64;

/** Up to this size a data address is quicker than a request. */
const SMALL_BYTES = 128 * 1024;

const asBase64 = (bytes: Uint8Array): string =>
  Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64');

/** Byte buffers on their way to the page; a large one is handed out once. */
export function createOfferedBytes(origin: string) {
  const waiting = new BoundedMap<string, Uint8Array>(MOST_WAITING);
  return {
    offer(bytes: Uint8Array): string {
      if (bytes.length <= SMALL_BYTES) return `data:;base64,${asBase64(bytes)}`;
      const path = BYTES_PATH + randomUUID();
      waiting.set(path, bytes);
      return origin + path;
    },
    serve(request: IncomingMessage, response: ServerResponse): void {
      const path = request.url ?? '';
      const bytes = waiting.get(path);
      waiting.delete(path);
      response.writeHead(bytes ? 200 : 404, { 'cache-control': 'no-store' }).end(bytes);
    },
  };
}
