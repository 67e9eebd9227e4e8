/** The record without some of its keys; the same object when it has none of them. */
export function without<T>(record: Readonly<Record<string, T>>, keys: readonly string[]): typeof record {
  if (!keys.some((key) => key in record)) return record;
  const dropped = new Set(keys);
  return Object.fromEntries(Object.entries(record).filter(([key]) => !dropped.has(key)));
}
