/*
 * Runs the cookie jar against a small local server that echoes each request as JSON, so the tests
 * can see what really arrived after redirects. Both tests use the same cookie file, and each
 * removes its cookie at the end. Several jars opened on that file stand for several starts of the
 * program.
 */
import { statSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { scratchFolder } from '../../tests/drivers/scratchFolder.ts';
import { createCookieJar } from './cookieJar.ts';

/** Answers with what it was asked; "/in" sets a cookie on the way to "/seen", "/away" leads to another origin. */
const server = createServer(async (request, response) => {
  const { method, url, headers } = request;
  let body = '';
  for await (const part of request) body += part;
  if (url === '/in')
    response.writeHead(302, { location: '/seen', 'set-cookie': 'session=1; Path=/; Max-Age=600' });
  if (url === '/away') response.writeHead(307, { location: `http://127.0.0.1:${port}/seen` });
  if (url === '/round') response.writeHead(302, { location: '/round' });
  response.end(
    JSON.stringify({ method, url, body, cookie: headers.cookie, authorization: headers.authorization }),
  );
});
let port = 0;
let origin = '';
beforeAll(async () => {
  // Port 0 lets the system choose a free one, so the addresses are known only from here on.
  await new Promise<void>((resolve) => server.listen(0, resolve));
  port = (server.address() as AddressInfo).port;
  origin = `http://localhost:${port}`;
});
afterAll(() => void server.close());

const file = join(scratchFolder(), 'cookies.json');
const post = { method: 'POST', body: 'name=me', headers: { authorization: 'Bearer x' } };

test('keeps cookies set on the way, for later requests and later starts, in a file of its owner', async () => {
  const jar = createCookieJar(file);
  const answer = await (await jar.fetch(`${origin}/in`, post)).json();
  // The 302 turns the POST into a GET without its body, and the cookie set by the first answer
  // already goes along with the second request.
  expect(answer).toMatchObject({ method: 'GET', url: '/seen', body: '', cookie: 'session=1' });
  expect(statSync(file).mode & 0o777).toBe(0o600);

  const next = createCookieJar(file);
  expect(await next.get(origin)).toEqual([{ name: 'session', value: '1' }]);
  await next.remove(origin, 'session');
  expect(await createCookieJar(file).get(origin)).toEqual([]);
});

test('repeats a request elsewhere without its credentials, and gives up going round', async () => {
  const jar = createCookieJar(file);
  await jar.fetch(`${origin}/in`);
  const answer = await (await jar.fetch(`${origin}/away`, post)).json();
  // A 307 keeps method and body. The other host gets neither cookie nor authorization; both are
  // undefined at the server, and JSON leaves such fields out.
  expect(answer).toEqual({ method: 'POST', url: '/seen', body: 'name=me' });
  await expect(jar.fetch(`${origin}/round`)).rejects.toThrow('without end');
  await jar.clear(origin);
  expect(await jar.get(origin)).toEqual([]);
});
