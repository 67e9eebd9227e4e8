/** A stretch of time in seconds. Field names elsewhere say on which clock: source, master, clip or output. */
export interface Span {
  start: number;
  end: number;
}

/** Whole milliseconds, halves upward: every stored or compared time passes through here. */
export const roundMs = (sec: number): number => Math.floor(sec * 1000 + 0.5) / 1000;
