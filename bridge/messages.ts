import type { EventName, NoteName, RequestName } from './table.ts';

/** Byte buffers of an answer stand here as Base64, by field name; "" is the answer itself. */
export type Base64Fields = Record<string, string>;

export type PageMessage =
  | { type: 'request'; id: string; name: RequestName; args: unknown[] }
  | { type: 'note'; name: NoteName; args: unknown[] };

export type HostMessage =
  | { type: 'answer'; id: string; value?: unknown; bytes?: Base64Fields }
  | { type: 'failure'; id: string; message: string }
  | { type: 'event'; name: EventName; payload: unknown[] };

/** The wrapper that the page's failure reader takes off again. */
export const failureText = (name: RequestName, error: unknown): string =>
  `Error invoking remote method '${name}': ${String(error)}`;

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Byte buffers are found at the answer itself and in its own fields; no answer hides them deeper. */
export function packAnswer(value: unknown, toBase64: (bytes: Uint8Array) => string) {
  if (value instanceof Uint8Array) return { bytes: { '': toBase64(value) } };
  if (!isRecord(value)) return { value };
  const buffers = Object.entries(value).filter(([, field]) => field instanceof Uint8Array);
  if (buffers.length === 0) return { value };
  return {
    value: { ...value, ...Object.fromEntries(buffers.map(([key]) => [key, null])) },
    bytes: Object.fromEntries(buffers.map(([key, field]) => [key, toBase64(field as Uint8Array)])),
  };
}

export function unpackAnswer(
  { value, bytes }: { value?: unknown; bytes?: Base64Fields },
  fromBase64: (text: string) => ArrayBuffer,
): unknown {
  if (!bytes) return value;
  if (bytes[''] !== undefined) return fromBase64(bytes['']);
  const fields = Object.entries(bytes).map(([key, text]) => [key, fromBase64(text)]);
  return { ...(value as object), ...Object.fromEntries(fields) };
}
