/*
 * Fetches offered bytes from a real local server, the way a page would.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, it } from 'vitest';
import { createOfferedBytes } from './offeredBytes.ts';

it('hands out each answer’s bytes once, small ones within their address', async () => {
  // The callback may use `bytes` before its declaration, since it runs only on a request. The
  // order is forced: the address needs the port that listening picks.
  const server = createServer((request, response) => bytes.serve(request, response));
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const bytes = createOfferedBytes(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  // Two bytes fit into a data address, while 200,000 exceed the limit of 131,072 and go through
  // the server.
  const [small, large] = [Uint8Array.of(0, 255), new Uint8Array(200_000).fill(7)];
  const take = async (address: string) => new Uint8Array(await (await fetch(address)).arrayBuffer());

  expect(await take(bytes.offer(small))).toEqual(small);
  const address = bytes.offer(large);
  expect(Buffer.compare(await take(address), large)).toBe(0);
  expect((await fetch(address)).status).toBe(404);
  server.close();
});
