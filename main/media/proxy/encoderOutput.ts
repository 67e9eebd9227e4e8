/** User, system and real seconds of one ffmpeg run. */
export interface BenchFigures {
  utime: number;
  stime: number;
  rtime: number;
}

export function parseBench(text: string): BenchFigures | null {
  const [, utime, stime, rtime] =
    /bench:\s+utime=([\d.]+)s\s+stime=([\d.]+)s\s+rtime=([\d.]+)s/.exec(text) ?? [];
  return utime && stime && rtime
    ? { utime: Number(utime), stime: Number(stime), rtime: Number(rtime) }
    : null;
}

/** Seconds encoded so far, or null. */
export function parseProxyProgress(text: string): number | null {
  const micros = /out_time_us=(\d+)/.exec(text)?.[1];
  return micros === undefined ? null : Number(micros) / 1e6;
}
