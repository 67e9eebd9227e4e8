import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { connect } from 'node:net';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { runProgram } from './runProgram.ts';

/** The X11 window of a process, as a number in text; null on other displays or without the `xprop` program. */
export async function windowOfProcess(pid: number): Promise<string | null> {
  if (!process.env.DISPLAY) return null;
  const list = await runProgram('xprop', ['-root', '_NET_CLIENT_LIST_STACKING']);
  const ids = list.output.match(/0x[0-9a-f]+/g) ?? [];
  const pids = await Promise.all(ids.map((id) => runProgram('xprop', ['-id', id, '_NET_WM_PID'])));
  const own = ids.filter((_, index) => pids[index]?.output.trim().endsWith(` = ${pid}`));
  return own.at(-1) ?? null;
}

const padded = (bytes: Buffer): Buffer => Buffer.concat([bytes, Buffer.alloc(-bytes.length & 3)]);

/** The name and data of a display's key, from a file of records that each have a number and four texts. */
function keyFor(display: string, file: Buffer): Buffer[] {
  for (let at = 0; at < file.length; ) {
    at += 2;
    const [, number, name, data] = Array.from({ length: 4 }, () => {
      const start = at + 2;
      at = start + file.readUInt16BE(at);
      return file.subarray(start, at);
    });
    if (['', display].includes(String(number))) return [name!, data!];
  }
  return [Buffer.alloc(0), Buffer.alloc(0)];
}

/**
 * Keeps a window in front of its owner. `xprop` can't write a property of this type, so the display's server is told
 * directly.
 */
export async function keepInFront(window: string, owner: string): Promise<void> {
  const display = /^(?:unix)?:(\d+)/.exec(process.env.DISPLAY ?? '')?.[1];
  if (!display) return;
  const keys = process.env.XAUTHORITY ?? join(homedir(), '.Xauthority');
  const [name, data] = keyFor(display, await readFile(keys).catch(() => Buffer.alloc(0)));
  const greeting = Buffer.from([0x6c, 0, 11, 0, 0, 0, name!.length, 0, data!.length, 0, 0, 0]);
  // "Change property": of the window, WM_TRANSIENT_FOR (68), which is a window (33), to one value of 32 bits.
  const [change, length, property, type] = [18, 7, 68, 33];
  const request = Buffer.from(
    Uint32Array.of(change | (length << 16), Number(window), property, type, 32, 1, Number(owner)).buffer,
  );
  // Without a listener, a server that refuses would end the host.
  const socket = connect(`/tmp/.X11-unix/X${display}`).on('error', () => {});
  try {
    socket.write(Buffer.concat([greeting, padded(name!), padded(data!)]));
    await once(socket, 'data');
    socket.end(request);
    await once(socket.resume(), 'close');
  } finally {
    socket.destroy();
  }
}
