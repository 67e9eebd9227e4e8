/*
 * Carries messages between a window's page and the host. Text from the page is parsed, checked
 * against the bridge table and given to the handler of that name: a request is awaited and
 * answered under its id, while a note gets no answer and what it throws is logged. Events travel
 * the other way through the same posting function. The handlers must be set before the first
 * message arrives, because they are used without a check.
 */
import type {
  EventPayload,
  HostAnswer,
  NoteArgs,
  RequestAnswer,
  RequestArgs,
  Unread,
} from '../../bridge/bridge.ts';
import {
  failureText,
  type HostMessage,
  LONG_TEXT,
  type PageMessage,
  packAnswer,
  unpackMessage,
} from '../../bridge/messages.ts';
import { BRIDGE, type EventName, type NoteName, type RequestName } from '../../bridge/table.ts';
import type { DesktopWindow } from '../../desktop/types.ts';
import { getLogger } from '../logging/logger.ts';
import { liveWindow } from '../start/liveWindow.ts';

/** Who sent a request, and the way to tell that window more. */
export interface Asker {
  readonly window: DesktopWindow;
  /** False when the window or its page is gone. */
  send<Name extends EventName>(name: Name, ...payload: EventPayload<Name>): boolean;
}

/** Handles one member. Its arguments are unvalidated, and the page is not trusted. */
type RequestHandler<Name extends RequestName> = (
  asker: Asker,
  ...args: Unread<RequestArgs<Name>>
) => HostAnswer<RequestAnswer<Name>> | Promise<HostAnswer<RequestAnswer<Name>>>;

export type RequestHandlers = { [Name in RequestName]: RequestHandler<Name> };

type NoteHandler<Name extends NoteName> = (asker: Asker, ...args: Unread<NoteArgs<Name>>) => void;

export type NoteHandlers = { [Name in NoteName]: NoteHandler<Name> };

export interface HostBridge {
  /** Sets the handler of every request and note; called once, before the first window exists. */
  handle(requests: RequestHandlers, notes: NoteHandlers): void;
  /** Listens to a window's page. */
  connect(window: DesktopWindow): void;
  send<Name extends EventName>(window: DesktopWindow, name: Name, ...payload: EventPayload<Name>): boolean;
}

/**
 * Drops the types of the single members, since a name known only at run time cannot be matched
 * with its own arguments.
 */
type AnyHandler = (asker: Asker, ...args: unknown[]) => unknown;

/**
 * Everything malformed becomes null, so the caller has one case to handle. `Object.hasOwn` keeps
 * inherited names such as toString from counting as members.
 */
function parseMessage(text: string): PageMessage | null {
  try {
    const message = unpackMessage(text);
    if (!Array.isArray(message.args) || !Object.hasOwn(BRIDGE, message.name)) return null;
    // The kind in the table must match, so a note cannot reach a request's handler, nor a request
    // a note's.
    if (BRIDGE[message.name].kind !== message.type) return null;
    // Without a string id a request could not be answered, so it is ignored as well.
    return message.type === 'note' || typeof message.id === 'string' ? message : null;
  } catch {
    return null;
  }
}

/** `offerBytes` answers the address at which the page fetches a byte buffer. */
export function createHostBridge(offerBytes: (bytes: Uint8Array) => string): HostBridge {
  const log = getLogger('main');
  let handlers: (RequestHandlers & NoteHandlers) | null = null;

  // A window that is gone gives false instead of an error, so senders need not look first.
  const post = (window: DesktopWindow, message: HostMessage): boolean =>
    liveWindow(window)?.send(JSON.stringify(message)) ?? false;

  const send: HostBridge['send'] = (window, name, ...payload) =>
    post(window, { type: 'event', name, payload });

  const answer = async (asker: Asker, { id, name, args }: Extract<PageMessage, { type: 'request' }>) => {
    // Packing and serializing are inside the try as well, so a value that cannot become JSON
    // reaches the page as a failure and does not leave the request without an answer.
    try {
      const value = await (handlers![name] as AnyHandler)(asker, ...args);
      const text = JSON.stringify({
        type: 'answer',
        id,
        ...packAnswer(value, offerBytes),
      } satisfies HostMessage);
      // A text of LONG_TEXT characters or more is not sent as a message: its bytes are offered at
      // an address, and only that address goes to the page.
      if (text.length < LONG_TEXT) liveWindow(asker.window)?.send(text);
      else post(asker.window, { type: 'long-answer', id, address: offerBytes(Buffer.from(text)) });
    } catch (error) {
      post(asker.window, { type: 'failure', id, message: failureText(name, error) });
    }
  };

  const receive = (asker: Asker, text: string) => {
    const message = parseMessage(text);
    if (!message) {
      log.warn('ignored a message of the page that names no member of the bridge');
      return;
    }
    if (message.type === 'request') {
      void answer(asker, message);
      return;
    }
    try {
      (handlers![message.name] as AnyHandler)(asker, ...message.args);
    } catch (error) {
      log.error(`the handler of ${message.name} failed`, error);
    }
  };

  return {
    handle(requests, notes) {
      // One map can serve both, because a name has a single kind in the table and so no note hides
      // a request.
      handlers = { ...requests, ...notes };
    },
    connect(window) {
      // Bound to its own window, so whatever a handler sends goes to the page that asked.
      const asker: Asker = { window, send: (name, ...payload) => send(window, name, ...payload) };
      window.on('message', (text) => receive(asker, text));
    },
    send,
  };
}
