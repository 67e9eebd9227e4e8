/*
 * Turns the bridge table into the functions that the page calls, and sorts what the host sends
 * back. A request gets an id, waits in `waiting` and is posted as text; `receive` finds it by that
 * id and settles its promise. Notes are posted without waiting, and listeners stay in `callbacks`
 * until they are taken back. Both maps belong to one call of `createPageBridge`.
 */
import type { Bridge, Extras } from './bridge.ts';
import { type HostMessage, type PageMessage, packMessage, unpackAnswer } from './messages.ts';
import {
  BRIDGE,
  type BridgeMember,
  type EventName,
  EXTRAS,
  LUMVEX,
  type NoteName,
  type RequestName,
} from './table.ts';

interface PageTransport {
  send(text: string): void;
  pathForFile(file: File): string;
  /** Fetches a byte buffer from where the host offers it. */
  takeBytes(address: string): Promise<ArrayBuffer>;
  /** Tells of a callback that threw, without keeping the event from the others. */
  reportError(error: unknown): void;
}

interface Waiting {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

type Callback = (...payload: unknown[]) => void;

/** Builds the page's object from the table; `receive` takes each text the host sends. */
export function createPageBridge(transport: PageTransport): {
  bridge: Bridge;
  extras: Extras;
  receive: (text: string) => void;
} {
  const waiting = new Map<string, Waiting>();
  const callbacks = new Map<string, Set<{ callback: Callback }>>();
  // Answers to the page before a reload may still arrive, so request ids get a prefix unique to this load.
  const pageId = Math.random().toString(36).slice(2);
  let lastId = 0;

  const post = (message: PageMessage) => transport.send(packMessage(message));

  const request =
    (name: RequestName) =>
    (...args: unknown[]) =>
      new Promise((resolve, reject) => {
        const id = `${pageId}-${++lastId}`;
        // Entered before posting, so even an answer that arrives during `send` finds its asker.
        waiting.set(id, { resolve, reject });
        try {
          post({ type: 'request', id, name, args });
        } catch (error) {
          // Arguments that JSON can't write, such as a cycle, throw here. No answer will come, so
          // the entry must go.
          waiting.delete(id);
          reject(error);
        }
      });

  const listener = (name: EventName) => (callback: Callback) => {
    // A set would merge the same function added twice; an object of its own lets each subscription
    // be taken back separately.
    const subscription = { callback };
    const subscriptions = callbacks.get(name) ?? new Set();
    callbacks.set(name, subscriptions.add(subscription));
    return () => void subscriptions.delete(subscription);
  };

  const member = (name: BridgeMember) => {
    const { kind } = BRIDGE[name];
    if (kind === 'request') return request(name as RequestName);
    if (kind === 'note') return (...args: unknown[]) => post({ type: 'note', name: name as NoteName, args });
    if (kind === 'listener') return listener(name as EventName);
    // What is left is the `local` kind, answered without the host; every such member becomes the
    // file path lookup.
    return transport.pathForFile;
  };

  // The fetched text is a whole answer message and may name byte buffers of its own, hence the
  // second unpacking.
  const takeAnswer = async (address: string): Promise<unknown> =>
    unpackAnswer(
      JSON.parse(new TextDecoder().decode(await transport.takeBytes(address))),
      transport.takeBytes,
    );

  const receive = (text: string) => {
    const message = JSON.parse(text) as HostMessage;
    if (message.type === 'event') {
      // Goes through a copy, so a callback may subscribe or unsubscribe without changing who gets
      // this event.
      for (const { callback } of [...(callbacks.get(message.name) ?? [])]) {
        try {
          callback(...message.payload);
        } catch (error) {
          transport.reportError(error);
        }
      }
      return;
    }
    const asker = waiting.get(message.id);
    // Nobody waits for an answer to an earlier load of the page, or for a second answer to the
    // same id.
    if (!asker) return;
    waiting.delete(message.id);
    // The other two branches resolve with a promise, so a failed fetch of the bytes rejects the
    // request as well.
    if (message.type === 'failure') asker.reject(new Error(message.message));
    else if (message.type === 'long-answer') asker.resolve(takeAnswer(message.address));
    else asker.resolve(unpackAnswer(message, transport.takeBytes));
  };

  const objectOf = (table: object): unknown =>
    Object.freeze(Object.fromEntries(Object.keys(table).map((name) => [name, member(name as BridgeMember)])));
  return { bridge: objectOf(LUMVEX) as Bridge, extras: objectOf(EXTRAS) as Extras, receive };
}
