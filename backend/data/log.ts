import { appendFileSync, existsSync, renameSync, statSync } from 'node:fs';

const MAX_BYTES = 1024 * 1024;

export type Log = (line: string) => void;

/** One line each, in a private file that starts anew when it has grown; never a credential. */
export function createLog(file: string, echo: Log = () => {}): Log {
  if (existsSync(file) && statSync(file).size > MAX_BYTES) renameSync(file, `${file}.old`);
  return (line) => {
    echo(line);
    // Line breaks from outside would forge lines.
    const text = line.replaceAll(/[\r\n]+/g, ' ');
    appendFileSync(file, `${new Date().toISOString()} ${text}\n`, { mode: 0o600 });
  };
}
