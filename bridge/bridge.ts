import type { ListenerKind, NoteKind, PageMember, RequestKind } from './kinds.ts';
import type { BridgeMember, BridgeTable, EventName, EXTRAS, LUMVEX, NoteName, RequestName } from './table.ts';

type PageObject<Names extends BridgeMember> = { readonly [Name in Names]: PageMember<BridgeTable[Name]> };

/** The page's object: a flat record of functions, published as `window.lumvex` before the page's first script. */
export type Bridge = PageObject<keyof typeof LUMVEX>;
export type Extras = PageObject<keyof typeof EXTRAS>;

export type RequestArgs<Name extends RequestName> =
  BridgeTable[Name] extends RequestKind<infer Args, infer _> ? Args : never;
export type RequestAnswer<Name extends RequestName> =
  BridgeTable[Name] extends RequestKind<infer _, infer Answer> ? Answer : never;
export type NoteArgs<Name extends NoteName> = BridgeTable[Name] extends NoteKind<infer Args> ? Args : never;
export type EventPayload<Name extends EventName> =
  BridgeTable[Name] extends ListenerKind<infer Payload> ? Payload : never;

/** The host distrusts whatever the page sends: a handler gets every argument unread. */
export type Unread<Args extends unknown[]> = { [Index in keyof Args]: unknown };

/** The host's form of an answer: a `Uint8Array` wherever the page gets an `ArrayBuffer`. */
export type HostAnswer<Answer> = Answer extends ArrayBuffer
  ? Uint8Array
  : Answer extends readonly unknown[]
    ? Answer
    : Answer extends object
      ? { [Key in keyof Answer]: Answer[Key] extends ArrayBuffer ? Uint8Array : Answer[Key] }
      : Answer;
