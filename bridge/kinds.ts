type Listener<P extends unknown[]> = (...payload: P) => void;

/** Sends its arguments to the host and answers with what the host answers. */
export interface RequestKind<Args extends unknown[], Answer> {
  readonly kind: 'request';
  readonly looksAtFiles?: true;
  /** Types only; no value ever stands here. */
  readonly types?: { args: Args; answer: Answer };
}

/** Sends one value; nothing comes back. */
export interface NoteKind<Args extends unknown[]> {
  readonly kind: 'note';
  readonly types?: { args: Args };
}

/** Subscribes to one kind of host event. */
export interface ListenerKind<Payload extends unknown[]> {
  readonly kind: 'listener';
  readonly types?: { payload: Payload };
}

/** Answered inside the page. */
interface LocalKind<Args extends unknown[], Answer> {
  readonly kind: 'local';
  readonly types?: { args: Args; answer: Answer };
}

export const request = <F extends (...args: never[]) => unknown>(): RequestKind<
  Parameters<F>,
  ReturnType<F>
> => ({ kind: 'request' });

/**
 * A request whose handler looks at the files that it is given. The host asks their drives first: one look at a silent
 * drive would stop all of it. `clipsMakeProxy` and `previewCaptions`, which may be called off before they have begun, and
 * `pickVideoFolder`, which hands paths back, ask for themselves.
 */
export const fileRequest = <F extends (...args: never[]) => unknown>(): RequestKind<
  Parameters<F>,
  ReturnType<F>
> => ({ kind: 'request', looksAtFiles: true });

export const note = <F extends (...args: never[]) => void>(): NoteKind<Parameters<F>> => ({ kind: 'note' });
export const listener = <Payload extends unknown[]>(): ListenerKind<Payload> => ({ kind: 'listener' });
export const local = <F extends (...args: never[]) => unknown>(): LocalKind<
  Parameters<F>,
  ReturnType<F>
> => ({
  kind: 'local',
});

/** The page's form of a member. */
export type PageMember<M> =
  M extends RequestKind<infer Args, infer Answer>
    ? (...args: Args) => Promise<Answer>
    : M extends NoteKind<infer Args>
      ? (...args: Args) => void
      : M extends ListenerKind<infer Payload>
        ? (callback: Listener<Payload>) => () => void
        : M extends LocalKind<infer Args, infer Answer>
          ? (...args: Args) => Answer
          : never;
