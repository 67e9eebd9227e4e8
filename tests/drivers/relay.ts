import { once } from 'node:events';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';

/** "slow": the backend has answered, but its answer is held until the relay passes again. */
type Behaviour = 'pass' | 'slow' | 'down' | { status: number; body: string };

/** Stands between the app and a backend, and fails as a server or a network can. */
export async function startRelay(target: string) {
  let behaviour: Behaviour = 'pass';
  const held: { path: string; deliver: () => void }[] = [];

  const scripted = new Map<string, unknown>();

  const server = createServer((incoming, response) => {
    if (behaviour === 'down') return void response.destroy();
    if (typeof behaviour === 'object') return void response.writeHead(behaviour.status).end(behaviour.body);
    const { method, url: path = '' } = incoming;
    if (scripted.has(path)) {
      const answer = () =>
        response
          .writeHead(200, { 'content-type': 'application/json' })
          .end(JSON.stringify(scripted.get(path)));
      return void incoming.resume().on('end', answer);
    }
    const headers = { ...incoming.headers, host: new URL(target).host, origin: target };
    const passed = request(target, { method, path, headers }, (answer) => {
      const deliver = () => answer.pipe(response.writeHead(answer.statusCode!, answer.headers));
      if (behaviour === 'slow') held.push({ path, deliver });
      else deliver();
    });
    incoming.pipe(passed).on('error', () => response.destroy());
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');

  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    behave(next: Behaviour): void {
      behaviour = next;
      if (next === 'pass') for (const { deliver } of held.splice(0)) deliver();
    },
    /** From now on it answers this path by itself. */
    answer: (path: string, body: unknown): void => void scripted.set(path, body),
    /** Lets the newest held answer overtake the others. */
    deliverNewest: () => held.pop()?.deliver(),
    /** The paths whose answers wait. */
    held: () => held.map(({ path }) => path),
    async [Symbol.asyncDispose]() {
      server.closeAllConnections();
      server.close();
    },
  };
}
