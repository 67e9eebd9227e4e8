import { isRec } from '../shared/general/typeGuards.ts';
import { wordsJson } from '../shared/records/wordsJson.ts';
import type { EventName, NoteName, RequestName } from './table.ts';

/**
 * Where the page fetches the byte buffers of an answer, by field name; "" is the answer itself. Large ones
 * would hold up the page within the message: the sound of a long recording is several megabytes.
 */
type ByteAddresses = Record<string, string>;

export type PageMessage =
  | { type: 'request'; id: string; name: RequestName; args: unknown[] }
  | { type: 'note'; name: NoteName; args: unknown[] };

export type HostMessage =
  | { type: 'answer'; id: string; value?: unknown; bytes?: ByteAddresses }
  /** The page fetches the whole answer message from this address. */
  | { type: 'long-answer'; id: string; address: string }
  | { type: 'failure'; id: string; message: string }
  | { type: 'event'; name: EventName; payload: unknown[] };

/** From this many characters on, writing a text out once more or sending it through the browser's pipe is felt. */
export const LONG_TEXT = 100_000;

/** A recording's record is sent after every edit, and its transcript, nearly all of it, is written out only once. */
function messageJson(message: PageMessage): string {
  const [record, ...others] = message.args;
  if (message.name !== 'clipsSaveProject' || !isRec(record) || !Array.isArray(record.words))
    return JSON.stringify(message);
  const mark = `words-${Math.random()}`;
  const [before, after] = JSON.stringify({ ...message, args: [{ ...record, words: mark }, ...others] }).split(
    `"${mark}"`,
  );
  return before + wordsJson(record.words) + after;
}

/** A long last argument, such as a project's draft, follows its message on a line of its own, as it is. */
export function packMessage(message: PageMessage): string {
  const last = message.args.at(-1);
  if (typeof last !== 'string' || last.length < LONG_TEXT) return messageJson(message);
  return `${JSON.stringify({ ...message, args: message.args.slice(0, -1) })}\n${last}`;
}

/** Throws for a text that is no message. */
export function unpackMessage(text: string): PageMessage {
  const end = text.indexOf('\n');
  const message: PageMessage = JSON.parse(end < 0 ? text : text.slice(0, end));
  return end < 0 ? message : { ...message, args: [...message.args, text.slice(end + 1)] };
}

/** A failed request's text, with the prefix that the page strips before showing it. */
export const failureText = (name: RequestName, error: unknown): string =>
  `Error invoking remote method '${name}': ${String(error)}`;

/** Byte buffers are found at the answer itself and in its own fields; no answer hides them deeper. */
export function packAnswer(value: unknown, offer: (bytes: Uint8Array) => string) {
  if (value instanceof Uint8Array) return { bytes: { '': offer(value) } };
  if (!isRec(value)) return { value };
  const buffers = Object.entries(value).filter(([, field]) => field instanceof Uint8Array);
  if (buffers.length === 0) return { value };
  return {
    value: { ...value, ...Object.fromEntries(buffers.map(([key]) => [key, null])) },
    bytes: Object.fromEntries(buffers.map(([key, field]) => [key, offer(field as Uint8Array)])),
  };
}

export async function unpackAnswer(
  { value, bytes }: { value?: unknown; bytes?: ByteAddresses },
  take: (address: string) => Promise<ArrayBuffer>,
): Promise<unknown> {
  if (!bytes) return value;
  if (bytes[''] !== undefined) return take(bytes['']);
  const fields = Object.entries(bytes).map(async ([key, address]) => [key, await take(address)]);
  return { ...(value as object), ...Object.fromEntries(await Promise.all(fields)) };
}
