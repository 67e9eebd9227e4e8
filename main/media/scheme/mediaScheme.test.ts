import { appendFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { createMediaScheme, MEDIA_PATH } from './mediaScheme.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-scheme-'));
const scheme = createMediaScheme((_, read) => read());
let server: Server;
beforeAll(
  () =>
    new Promise<void>((resolve) => {
      server = createServer((request, response) => void scheme.serve(request, response)).listen(0, resolve);
    }),
);
afterAll(() => {
  server.close();
  rmSync(folder, { recursive: true });
});

const file = (name: string, size: number) => {
  writeFileSync(join(folder, name), Buffer.alloc(size, 'abcdefghij'));
  return join(folder, name);
};

async function get(url: string, range?: string) {
  const { port } = server.address() as AddressInfo;
  const address = `http://127.0.0.1:${port}${url.replace('lumvex-media:///', MEDIA_PATH)}`;
  const response = await fetch(address, range === undefined ? {} : { headers: { range } });
  const { status, headers } = response;
  return { status, headers, told: headers.get('content-range'), body: await response.text() };
}

it.each([
  ['bytes=0-', 206, 'bytes 0-999/1000', 1000],
  [' bytes=500-2000 ', 206, 'bytes 500-999/1000', 500],
  ['bytes=3-3', 206, 'bytes 3-3/1000', 1],
  ['bytes=1000-', 200, null, 1000],
  ['bytes=9-3', 200, null, 1000],
  ['bytes=-100', 200, null, 1000],
  ['bytes=0-1,5-6', 200, null, 1000],
  ['items=0-1', 200, null, 1000],
])('answers the range %s with %i', async (range, status, told, length) => {
  const answer = await get(scheme.mediaUrl(file('a.mp4', 1000)), range);
  expect(answer).toMatchObject({ status, told });
  expect(answer.headers.get('accept-ranges')).toBe('bytes');
  expect(answer.body).toHaveLength(length);
  if (range === 'bytes=3-3') expect(answer.body).toBe('d');
});

it('serves a file that grows as far as it has come', async () => {
  const path = file('grows.mp4', 10);
  const url = scheme.mediaUrl(path, true);
  expect((await get(url, 'bytes=0-')).told).toBe('bytes 0-9/10');
  appendFileSync(path, 'more');
  expect(await get(url, 'bytes=10-')).toMatchObject({ told: 'bytes 10-13/14', body: 'more' });
});

it('serves nothing that was not handed out, and tells what is gone', async () => {
  const [given, other] = [file('given.mp4', 1), file('other.mp4', 1)];
  const url = scheme.mediaUrl(given);
  const changed = [url.replace('given', 'other'), `lumvex-media:///${encodeURIComponent(other)}`, `${url}%`];
  for (const address of [...changed, 'lumvex-media:///%2Fetc%2Fpasswd', 'lumvex-media:///'])
    expect(await get(address)).toMatchObject({ status: 403, body: 'forbidden' });
  rmSync(given);
  expect(await get(url)).toMatchObject({ status: 404, body: 'not found' });
});

it.each([
  ['Täke #1? 100 %.MOV', 'video/quicktime'],
  ['old.avi', 'video/mp4'],
  ['song.m4a', 'audio/mp4'],
])('serves "%s" as %s, an empty file too', async (name, type) => {
  const { status, headers } = await get(scheme.mediaUrl(file(name, 0)), 'bytes=0-');
  expect([status, headers.get('content-type'), headers.get('content-length')]).toEqual([200, type, '0']);
});

it('hands out local media alone, with another address for each version of a file and whenever one is asked', () => {
  const path = file('a.mp4', 1);
  const [first, second] = [scheme.mediaUrl(path, true), scheme.mediaUrl(path, true)];
  expect(Number(second.split('?g=')[1]) - Number(first.split('?g=')[1])).toBe(1);
  expect(scheme.mediaUrl(path)).toBe(second);
  file('a.mp4', 2);
  const anew = scheme.mediaUrl(path);
  expect([anew === second, scheme.mediaUrl(path)]).toEqual([false, anew]);
  expect(() => scheme.mediaUrl('/gone.mp4')).toThrow('media file not found: /gone.mp4');
  for (const refused of [file('notes.txt', 1), '/gone.txt', '', null])
    expect(() => scheme.mediaUrl(refused)).toThrow('media path not permitted');
});

it('ends an answer whose drive has fallen silent', async () => {
  const silent = createMediaScheme(() => new Promise(() => {}), 20);
  const late = createServer((request, response) => void silent.serve(request, response)).listen(0);
  const url = silent.mediaUrl(file('silent.mp4', 10)).replace('lumvex-media:///', MEDIA_PATH);
  await expect(fetch(`http://127.0.0.1:${(late.address() as AddressInfo).port}${url}`)).rejects.toThrow();
  late.close();
});

it('leaves the browser connections for other things, however many players hold theirs', async () => {
  const url = scheme.mediaUrl(file('long.mp4', 40_000_000));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}${url.replace('lumvex-media:///', MEDIA_PATH)}`;
  const play = async (signal: AbortSignal | null = null) => {
    const response = await fetch(address, { headers: { range: 'bytes=0-' }, signal });
    return { response, isWhole: response.headers.get('content-length') === '40000000' };
  };
  const stop = new AbortController();
  const players = [];
  for (let count = 0; count < 6; count++) players.push(await play(stop.signal));
  expect(players.map(({ isWhole }) => isWhole)).toEqual([true, true, true, true, false, false]);
  expect(players[5]!.response.headers.get('content-range')).toBe('bytes 0-524287/40000000');
  stop.abort();
  const isWholeAgain = async () => {
    const { response, isWhole } = await play();
    await response.body?.cancel();
    return isWhole;
  };
  await expect.poll(isWholeAgain, { timeout: 20_000 }).toBe(true);
});
