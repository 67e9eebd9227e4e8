import { randomBytes, timingSafeEqual } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { LocalServer } from '../types.ts';
import { sendFile } from './sendFile.ts';

/** Where the browser finds the server behind the fixed origin. */
export interface LocalAddress {
  host: string;
  port: number;
}

/** The first address of a window: it waits there, with nothing to see, until it is sent on to its page. */
export interface WaitingPage {
  readonly url: string;
  sendOn(url: string): void;
}

type Handler = (request: IncomingMessage, response: ServerResponse) => void;

export interface OwnLocalServer extends LocalServer {
  /** The cookie that lets a page in; it never leaves our own processes. */
  readonly cookie: { name: string; value: string };
  readonly listening: Promise<LocalAddress>;
  createWaitingPage(): WaitingPage;
  close(): void;
}

const COOKIE = 'desktop-key';

function hasCookie(header: string | undefined, value: string): boolean {
  const given = (header ?? '')
    .split(';')
    .map((part) => part.trim())
    .find((part) => part.startsWith(`${COOKIE}=`))
    ?.slice(COOKIE.length + 1);
  // As bytes: texts of one length may differ in them, and the comparison throws then.
  const [theirs, ours] = [Buffer.from(given ?? ''), Buffer.from(value)];
  return theirs.length === ours.length && timingSafeEqual(theirs, ours);
}

/** "/media" holds "/media/1" but not "/mediator". */
const isBelow = (path: string, prefix: string) =>
  path.startsWith(prefix) &&
  (prefix.endsWith('/') || path.length === prefix.length || path[prefix.length] === '/');

export function createLocalServer(host: string): OwnLocalServer {
  const value = randomBytes(32).toString('hex');
  const routes: { prefix: string; handler: Handler }[] = [];

  const add = (prefix: string, handler: Handler) => {
    routes.push({ prefix, handler });
    routes.sort((a, b) => b.prefix.length - a.prefix.length);
  };

  /** Addresses that windows wait at, and where each of them is sent. */
  const waitingPages = new Map<string, Promise<string>>();

  const server = createServer((request, response) => {
    // The browser asks for its first page before it can hold the cookie. This answer holds nothing worth hiding.
    const next = waitingPages.get(request.url ?? '');
    if (next) return void next.then((location) => response.writeHead(307, { location }).end());
    // The host is checked too: a web site that lets its own name lead to this computer must not get in.
    if (request.headers.host !== host || !hasCookie(request.headers.cookie, value)) {
      response.writeHead(403, { 'content-type': 'text/plain' }).end('Forbidden');
      return;
    }
    const path = (request.url ?? '/').split('?', 1)[0]!;
    const route = routes.find(({ prefix }) => isBelow(path, prefix));
    if (route) route.handler(request, response);
    else response.writeHead(404, { 'content-type': 'text/plain' }).end('Not found');
  });
  // Players keep a connection open for as long as they are paused.
  server.requestTimeout = 0;

  return {
    origin: `http://${host}`,
    cookie: { name: COOKIE, value },
    listening: new Promise((resolve, reject) => {
      server.once('error', reject);
      server.listen(0, '127.0.0.1', () => resolve({ host, port: (server.address() as AddressInfo).port }));
    }),
    createWaitingPage() {
      const path = `/start?${waitingPages.size + 1}`;
      let sendOn: (url: string) => void = () => {};
      waitingPages.set(
        path,
        new Promise((resolve) => {
          sendOn = resolve;
        }),
      );
      return { url: `http://${host}${path}`, sendOn };
    },
    handle: add,
    serveFolder: (prefix, folder) =>
      add(prefix, (request, response) => sendFile(request, response, prefix, folder)),
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}
