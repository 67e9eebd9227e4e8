/** How far two numbers may differ that are the same but for rounding. */
export const FLOAT_NOISE = 1e-6;

/** Deep equality in which numbers may differ by rounding, and a missing key equals one that holds nothing. */
export function sameValue(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (typeof a === 'number' && typeof b === 'number') return Math.abs(a - b) <= FLOAT_NOISE;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  if (Array.isArray(a) || Array.isArray(b))
    return (
      Array.isArray(a) &&
      Array.isArray(b) &&
      a.length === b.length &&
      a.every((item, at) => sameValue(item, b[at]))
    );
  return Object.keys({ ...a, ...b }).every((key) => sameValue(Reflect.get(a, key), Reflect.get(b, key)));
}
