import { isRec } from '../../../shared/general/typeGuards.ts';

const presentKeys = (record: Record<string, unknown>): string[] =>
  Object.keys(record).filter((key) => record[key] !== undefined);

/** Whether two values would be saved alike. What they share by identity is not walked. */
export function sameSaved(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (Array.isArray(a) && Array.isArray(b))
    return a.length === b.length && a.every((entry, i) => sameSaved(entry, b[i]));
  if (!isRec(a) || !isRec(b)) return false;
  const keys = presentKeys(a);
  return keys.length === presentKeys(b).length && keys.every((key) => sameSaved(a[key], b[key]));
}
