import { isNum, isRec, isStr } from '../general/typeGuards.ts';
import type { Position } from '../records/looks.ts';
import type { Span } from '../records/time.ts';

/** Parses one field of a job; undefined means that it is invalid. */
export type Read<T> = (value: unknown) => T | undefined;

/** A value that is absent or null takes the fallback; one that can't be read refuses the job. */
export function optional<T>(job: Record<string, unknown>, field: string, read: Read<T>, fallback: T): T {
  const value = job[field];
  return value === undefined || value === null ? fallback : required(job, field, read);
}

export function required<T>(job: Record<string, unknown>, field: string, read: Read<T>): T {
  const value = read(job[field]);
  // Guessing here would export another video than the one that was asked and paid for.
  if (value === undefined)
    throw new Error(`The export job can't be read: its "${field}" is missing or damaged.`);
  return value;
}

export const text: Read<string> = (value) => (isStr(value) ? value : undefined);
export const filledText: Read<string> = (value) => (isStr(value) && value !== '' ? value : undefined);
export const flag: Read<boolean> = (value) => (typeof value === 'boolean' ? value : undefined);
export const number: Read<number> = (value) => (isNum(value) ? value : undefined);
export const record: Read<Record<string, unknown>> = (value) => (isRec(value) ? value : undefined);

export const oneOf =
  <T>(choices: readonly T[]): Read<T> =>
  (value) =>
    choices.find((choice) => choice === value);

export const listOf =
  <T>(read: Read<T>): Read<T[]> =>
  (value) => {
    if (!Array.isArray(value)) return undefined;
    const items = value.map(read).filter((item) => item !== undefined);
    return items.length === value.length ? items : undefined;
  };

export const span: Read<Span> = (value) =>
  isRec(value) && isNum(value.start) && isNum(value.end) ? { start: value.start, end: value.end } : undefined;

export const stretch: Read<Span> = (value) => {
  const read = span(value);
  return read && read.end > read.start ? read : undefined;
};

/** Stretches of time; one without any length says nothing and is left out. */
export const spans: Read<Span[]> = (value) => listOf(span)(value)?.filter(({ start, end }) => end > start);

export const position: Read<Position> = (value) =>
  isRec(value) && isNum(value.cx) && isNum(value.cy) ? { cx: value.cx, cy: value.cy } : undefined;
