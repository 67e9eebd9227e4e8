import { fstatSync } from 'node:fs';
import type { Readable } from 'node:stream';

/** The host holds the other end of standard input open for as long as it lives. */
interface HostPipe {
  /** The first line that comes in; never settles when none does. */
  firstLine: Promise<string>;
}

/** Detects the host's exit by the end of standard input, but only when that is a pipe. */
export function watchHost(onGone: () => void, input: Readable = process.stdin): HostPipe {
  let firstLine: (line: string) => void = () => {};
  const pipe = { firstLine: new Promise<string>((resolve) => (firstLine = resolve)) };
  let text = '';
  input.on('data', (chunk) => {
    text += String(chunk);
    const end = text.indexOf('\n');
    if (end >= 0) firstLine(text.slice(0, end));
  });
  if (isPipe()) for (const event of ['end', 'error', 'close']) input.on(event, onGone);
  return pipe;
}

function isPipe(): boolean {
  try {
    const stat = fstatSync(0);
    return stat.isFIFO() || stat.isSocket();
  } catch {
    return false;
  }
}
