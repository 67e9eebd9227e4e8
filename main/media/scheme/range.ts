interface ByteRange {
  start: number;
  /** The last byte, itself included. */
  end: number;
}

/** The one plain range of a request, or null: then the whole file is sent. */
export function parseRange(header: string | undefined, size: number): ByteRange | null {
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(header?.trim() ?? '') ?? [];
  if (from === undefined) return null;
  const start = Number(from);
  const end = Math.min(to ? Number(to) : size - 1, size - 1);
  return start < size && end >= start ? { start, end } : null;
}
