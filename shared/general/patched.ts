/** The record with the patch laid over it; the same object when that changes nothing. */
export function patched<T extends object>(record: T, patch: Partial<NoInfer<T>>): T {
  const keys = Object.keys(patch) as (keyof T)[];
  return keys.every((key) => Object.is(record[key], patch[key])) ? record : { ...record, ...patch };
}
