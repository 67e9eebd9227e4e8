import { watchHost } from './protocol/hostPipe.ts';
import { parseWarmRequest, readArguments } from './protocol/passRequest.ts';
import { runRequest } from './protocol/runRequest.ts';

/** How long a cancelled pass may take to stop before the process exits anyway. */
const STOP_MS = 5000;

const EXIT = { done: 0, failed: 1, cancelled: 143 } as const;

const log = (line: string): void => void process.stderr.write(`${line}\n`);

async function main(): Promise<number> {
  const cancel = new AbortController();
  let running = false;
  const stop = (): void => {
    if (!running) process.exit(EXIT.cancelled);
    if (cancel.signal.aborted) return;
    cancel.abort(new Error('cancelled'));
    setTimeout(() => process.exit(EXIT.cancelled), STOP_MS).unref();
  };
  for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) process.on(signal, stop);
  // The host is gone: its end of the pipe takes nothing more.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', stop);
  const host = watchHost(stop);

  const sessionToken = process.env.LUMVEX_SESSION_TOKEN ?? '';
  // No child process needs it.
  delete process.env.LUMVEX_SESSION_TOKEN;
  const asked = readArguments(process.argv.slice(2), sessionToken);
  const request = asked === 'warm' ? parseWarmRequest(await host.firstLine) : asked;
  if (!request) {
    log('usage: lumvex-engine --job <file> --pass <name> --workdir <folder> | --warm');
    return 2;
  }
  running = true;
  const ending = await runRequest(request, {
    env: process.env,
    signal: cancel.signal,
    write: (line) => void process.stdout.write(line),
    log,
  });
  return EXIT[ending];
}

const code = await main();
// An empty write is called back when everything before it has reached the host.
process.stdout.write('', () => process.exit(code));
