/*
 * Fetches addresses with cookies that outlast the process in one file. Each request carries the
 * cookies known for its address, and redirects are followed here step by step, so a cookie set by
 * one answer counts from the next step on. The jar is read on first use and then shared by all
 * methods; after a change the whole jar is written back.
 */
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { CookieJar as ToughJar } from 'tough-cookie';
import type { CookieJar } from '../types.ts';

const MOST_REDIRECTS = 20;
const REDIRECTS = new Set([301, 302, 303, 307, 308]);

/** Loaded with the first request: a start-up shouldn't wait for it. */
async function openJar(file: string): Promise<ToughJar> {
  const { CookieJar: Jar } = await import('tough-cookie');
  try {
    return Jar.deserializeSync(readFileSync(file, 'utf8'));
  } catch {
    // Missing, or broken: people sign in again.
    return new Jar();
  }
}

function save(jar: ToughJar, file: string): void {
  mkdirSync(dirname(file), { recursive: true });
  // Readable by its owner only, from its first byte on.
  writeFileSync(`${file}.new`, JSON.stringify(jar.serializeSync()), { mode: 0o600 });
  // Renaming replaces the old file in one step, so a write that breaks off halfway leaves the
  // earlier cookies readable.
  renameSync(`${file}.new`, file);
}

/** The next request of a redirect, as browsers form it. */
function follow(init: RequestInit, status: number, from: string, to: string): RequestInit {
  const method = (init.method ?? 'GET').toUpperCase();
  const headers = new Headers(init.headers);
  if (new URL(from).origin !== new URL(to).origin) headers.delete('authorization');
  // A 303 turns everything but HEAD into GET, while 301 and 302 do so only for POST: a DELETE
  // answered with 302 stays a DELETE. With 307 and 308 method and body remain.
  const becomesGet = (status === 303 && method !== 'HEAD') || (status < 303 && method === 'POST');
  if (!becomesGet) return { ...init, headers };
  for (const name of ['content-type', 'content-length', 'content-encoding']) headers.delete(name);
  return { ...init, headers, method: 'GET', body: undefined };
}

export function createCookieJar(file: string, userAgent?: string): CookieJar {
  let opening: Promise<ToughJar> | null = null;
  const jar = () => {
    // The promise is kept rather than its result, so requests that start together share one jar
    // instead of reading the file twice.
    opening ??= openJar(file);
    return opening;
  };

  const once = async (url: string, init: RequestInit): Promise<Response> => {
    const cookies = await jar();
    const headers = new Headers(init.headers);
    if (userAgent) headers.set('user-agent', userAgent);
    const known = await cookies.getCookieString(url);
    if (known) headers.set('cookie', known);
    const response = await fetch(url, { ...init, headers, redirect: 'manual' });
    const given = response.headers.getSetCookie();
    // A cookie that the jar refuses is skipped and doesn't fail the request.
    for (const cookie of given) await cookies.setCookie(cookie, url, { ignoreError: true });
    if (given.length > 0) save(cookies, file);
    return response;
  };

  return {
    async fetch(url, init = {}) {
      let request = init;
      let address = url;
      // Each step of a redirect may set cookies, so none is left to `fetch` itself.
      for (let step = 0; step <= MOST_REDIRECTS; step++) {
        const response = await once(address, request);
        const location = response.headers.get('location');
        if (!REDIRECTS.has(response.status) || location === null || init.redirect === 'manual')
          return response;
        // Nobody reads the body of a redirect, and left open it could hold on to its connection.
        await response.body?.cancel();
        if (init.redirect === 'error') throw new TypeError(`${url} leads elsewhere`);
        const next = new URL(location, address).href;
        request = follow(request, response.status, address, next);
        address = next;
      }
      throw new TypeError(`${url} leads elsewhere without end`);
    },
    async get(url) {
      const found = await (await jar()).getCookies(url);
      return found.map(({ key, value }) => ({ name: key, value }));
    },
    async remove(url, name) {
      const cookies = await jar();
      // The store removes by exact domain and path, so both are taken from the cookies that match
      // the address.
      for (const { key, domain, path } of await cookies.getCookies(url))
        if (key === name && domain && path) await cookies.store.removeCookie(domain, path, key);
      save(cookies, file);
    },
    async clear(origin) {
      const cookies = await jar();
      const { hostname } = new URL(origin);
      await cookies.store.removeCookies(hostname, null);
      save(cookies, file);
    },
  };
}
