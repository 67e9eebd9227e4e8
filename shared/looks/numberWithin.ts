import { clamp } from '../general/clamp.ts';
import { isNum } from '../general/typeGuards.ts';

/** A number from outside, held within its range; anything else gives the fallback. */
export const numberWithin = (value: unknown, low: number, high: number, fallback: number): number =>
  isNum(value) ? clamp(value, low, high) : fallback;
