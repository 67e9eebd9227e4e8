import { isNum } from '../general/typeGuards.ts';

const MAX_PARTS = 1000;

/** Where a recording's parts begin, each once and in order; null when nothing usable is there. */
export function parseParts(value: unknown): number[] | null {
  if (!Array.isArray(value)) return null;
  const times = value.filter((entry): entry is number => isNum(entry) && entry >= 0).slice(0, MAX_PARTS);
  return times.length > 0 ? [...new Set(times)].sort((a, b) => a - b) : null;
}
