/*
 * Turns a pair of byte streams into conversations of commands and events. A command goes out as
 * JSON with a rising id, and the answer with the same id settles the promise that waits for it; a
 * message without an id goes to the listeners of its session and method. All sessions share one
 * counter, one map of waiting requests and one map of listeners, and are told apart by their
 * session id. When either stream closes or fails, whatever still waits is rejected and later
 * commands fail at once.
 */
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js';
import type { Unsubscribe } from '../types.ts';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;
type Params<C extends keyof Commands> = Commands[C]['paramsType'];

/** One conversation with the browser or with one of its pages. */
export interface DebugSession {
  send<C extends keyof Commands>(command: C, ...params: Params<C>): Promise<Commands[C]['returnType']>;
  /** Like `send`, for commands whose failure only means that the page or the browser is gone. */
  tell<C extends keyof Commands>(command: C, ...params: Params<C>): void;
  on<E extends keyof Events>(event: E, listener: (event: Events[E][0]) => void): Unsubscribe;
  /** The next event of a kind; fails like a request when none can come any more. */
  next<E extends keyof Events>(event: E): Promise<Events[E][0]>;
  /** Fails what is still unanswered and all that follows: a crashed page never answers. */
  fail(reason: string): void;
}

export interface DebugPipe extends DebugSession {
  session(id: string): DebugSession;
  isClosed(): boolean;
}

interface Message {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

interface Waiting {
  command: string;
  sessionId: string | undefined;
  resolve: (result: never) => void;
  reject: (error: Error) => void;
}

const CLOSED = 'the browser has closed';

/** Speaks the browser's debugging protocol over its pipe: JSON texts, each ended by a zero byte. */
export function createDebugPipe(output: Writable, input: Readable): DebugPipe {
  const waiting = new Map<number, Waiting>();
  const listeners = new Map<string, Set<(event: never) => void>>();
  let lastId = 0;
  let closed = false;

  // Events of the browser itself carry no session id, so their key starts with the space: "
  // Target.attachedToTarget" beside "A1 Page.loadEventFired".
  const key = (sessionId: string | undefined, event: string) => `${sessionId ?? ''} ${event}`;

  const receive = (message: Message) => {
    if (message.id !== undefined) {
      const request = waiting.get(message.id);
      waiting.delete(message.id);
      if (message.error) request?.reject(new Error(`${request.command}: ${message.error.message}`));
      else request?.resolve(message.result as never);
      return;
    }
    const group = listeners.get(key(message.sessionId, message.method ?? ''));
    // The loop runs over a copy, so a listener added while an event is handed out doesn't receive
    // that same event.
    for (const listener of [...(group ?? [])]) listener(message.params as never);
  };

  let parts: Buffer[] = [];
  input.on('data', (chunk: Buffer) => {
    let start = 0;
    // A chunk may hold part of a text or several. After `{"id":1` and then `}\0{"id":2}\0`, the
    // first zero byte at 1 completes `{"id":1}` from both chunks, and the search goes on from 2.
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      parts.push(chunk.subarray(start, end));
      // Decoded only once joined, because a character of several bytes may be split between two
      // chunks.
      const text = Buffer.concat(parts).toString('utf8');
      parts = [];
      start = end + 1;
      receive(JSON.parse(text));
    }
    if (start < chunk.length) parts.push(chunk.subarray(start));
  });

  // Without a session id this rejects the waiting requests of all sessions, not just those of the
  // browser itself.
  const failAll = (reason: string, sessionId?: string) => {
    for (const [id, request] of waiting) {
      if (sessionId !== undefined && request.sessionId !== sessionId) continue;
      waiting.delete(id);
      request.reject(new Error(`${request.command}: ${reason}`));
    }
  };
  const close = () => {
    closed = true;
    failAll(CLOSED);
  };
  for (const stream of [input, output]) stream.on('close', close).on('error', close);

  const session = (sessionId?: string): DebugSession => {
    let failure: string | null = null;
    const send: DebugSession['send'] = (command, ...[params]) =>
      new Promise((resolve, reject) => {
        const reason = closed ? CLOSED : failure;
        if (reason) return reject(new Error(`${command}: ${reason}`));
        const id = ++lastId;
        waiting.set(id, { command, sessionId, resolve, reject });
        output.write(`${JSON.stringify({ id, method: command, params: params ?? {}, sessionId })}\0`);
      });
    const on: DebugSession['on'] = (event, listener) => {
      const at = key(sessionId, event);
      const group = listeners.get(at) ?? new Set();
      listeners.set(at, group.add(listener as (event: never) => void));
      return () => {
        group.delete(listener as (event: never) => void);
        // Unsubscribing twice must do no harm: by then the key may belong to a newer group, which
        // has to stay.
        if (group.size === 0 && listeners.get(at) === group) listeners.delete(at);
      };
    };
    return {
      send,
      tell: (command, ...params) => void send(command, ...params).catch(() => {}),
      on,
      next: (event) =>
        new Promise((resolve, reject) => {
          // Nothing is sent under this id. It only enters the wait in the shared map, where
          // `failAll` finds and rejects it like a command without an answer.
          const id = ++lastId;
          const stop = on(event, (details) => {
            stop();
            waiting.delete(id);
            resolve(details);
          });
          waiting.set(id, { command: event, sessionId, resolve, reject });
        }),
      fail(reason) {
        failure = reason;
        failAll(reason, sessionId);
      },
    };
  };

  return { ...session(), session, isClosed: () => closed };
}
