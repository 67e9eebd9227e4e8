/** A copy of a record with one value replaced, by its path: `changed(job, 'trim.start', 'soon')`. */
export function changed(record: unknown, path: string, value: unknown): unknown {
  const [key, ...rest] = path.split('.');
  if (key === undefined || key === '') return value;
  const copy = (Array.isArray(record) ? [...record] : { ...(record as object) }) as Record<string, unknown>;
  copy[key] = changed(copy[key], rest.join('.'), value);
  return copy;
}
