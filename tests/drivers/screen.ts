import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import type { Readable } from 'node:stream';

interface Screen extends AsyncDisposable {
  /** What DISPLAY names it. */
  readonly display: string;
  /** All windows on it with their titles, classes and sizes, one a line. */
  windows(): string;
  /** The whole screen as a PNG. */
  picture(): Buffer;
  close(): Promise<void>;
}

/** A screen in memory, for the few tests that look at the real window. */
export async function openScreen(size = '1600x1000x24'): Promise<Screen> {
  // It picks a free number by itself and writes it down.
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', size, '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const [number] = await once(server.stdio[3] as Readable, 'data');
  const display = `:${String(number).trim()}`;
  const close = async () => {
    const ended = once(server, 'exit');
    server.kill();
    await ended;
  };
  return {
    display,
    windows: () => execFileSync('xwininfo', ['-display', display, '-root', '-tree'], { encoding: 'utf8' }),
    picture: () =>
      execFileSync(
        'ffmpeg',
        `-v error -f x11grab -i ${display} -frames:v 1 -c:v png -f image2 -`.split(' '),
        {
          maxBuffer: 2 ** 26,
        },
      ),
    close,
    [Symbol.asyncDispose]: close,
  };
}
