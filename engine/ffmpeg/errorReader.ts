import type { ChildUsage } from '../protocol/passTimer.ts';

const KEPT_LINES = 12;

/** An ffmpeg that ended without doing its work. What it said is for the log, not for people. */
export class FfmpegError extends Error {
  override name = 'FfmpegError';
  constructor(lines: readonly string[], killedBy: string | null = null) {
    const said = lines.length > 0 ? lines.join('; ') : 'it said nothing';
    super(killedBy ? `ffmpeg was stopped by ${killedBy}: ${said}` : `ffmpeg failed: ${said}`);
  }
}

/** Reads ffmpeg's standard error as written with `-loglevel level+…`: keeps its errors and its processor time. */
export function createErrorReader(): {
  take(text: string): void;
  lines(): string[];
  usage(): ChildUsage | null;
} {
  let rest = '';
  let usage: ChildUsage | null = null;
  const kept: string[] = [];
  const read = (line: string): void => {
    const bench = /bench: utime=([\d.]+)s stime=([\d.]+)s/.exec(line);
    if (bench) usage = { userSec: Number(bench[1]), systemSec: Number(bench[2]) };
    const said = /\[(?:error|fatal|panic)\] (.*)/.exec(line)?.[1]?.trim();
    if (!said || kept.at(-1) === said) return;
    kept.push(said);
    if (kept.length > KEPT_LINES) kept.shift();
  };
  return {
    take(text) {
      const parts = (rest + text).split(/[\r\n]+/);
      rest = parts.pop() ?? '';
      for (const line of parts) read(line);
    },
    lines: () => {
      read(rest);
      rest = '';
      return [...kept];
    },
    usage: () => usage,
  };
}
