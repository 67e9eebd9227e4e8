import { roundHalfUp } from '../framing/rounding.ts';
import { isNum, isRec } from '../general/typeGuards.ts';

/** A stretch of time in seconds. Field names elsewhere say on which clock: source, master, clip or output. */
export interface Span {
  start: number;
  end: number;
}

/** Times closer than this are one: sums and differences of decimals miss each other by less. */
export const TIME_NOISE = 1e-9;

/** The nearest whole millisecond, halves upward. */
export const wholeMs = (sec: number): number => roundHalfUp(sec * 1000);

/** Seconds in whole milliseconds: every stored or compared time passes through here. */
export const roundMs = (sec: number): number => wholeMs(sec) / 1000;

/** The seconds from one time to another, to compare with a limit: plain 1.1 − 0.36 is more than 0.74. */
export const secondsBetween = (from: number, to: number): number => Math.round((to - from) * 1e9) / 1e9;

export const middleOf = ({ start, end }: Span): number => (start + end) / 2;

/** A copy, sorted by start. */
export const inOrder = <T extends Span>(spans: readonly T[]): T[] =>
  spans.toSorted((a, b) => a.start - b.start);

export const lengthOf = ({ start, end }: Span): number => end - start;

export const secondsOf = (spans: readonly Span[]): number =>
  spans.reduce((sum, { start, end }) => sum + end - start, 0);

export const isSpan = (value: unknown): value is Span & Record<string, unknown> =>
  isRec(value) && isNum(value.start) && isNum(value.end);
