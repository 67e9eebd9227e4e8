/*
 * Gathers the backend's parts in one object for the functions that build routes, and holds the
 * helpers their handlers share. `signedIn` asks `identify` about the request's headers, answers
 * 401 through `refuse` when no person comes back, and otherwise leaves person and credential on
 * the context. `jsonOf` turns a body that can't be parsed into undefined, so a handler can treat
 * it like other unusable input.
 */
import type { Context, MiddlewareHandler } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import type { Auth } from './accounts/createAuth.ts';
import type { Identity, Person } from './accounts/identity.ts';
import type { Standing } from './accounts/standing.ts';
import type { Tickets } from './accounts/tickets.ts';
import type { Speech } from './ai/createSpeech.ts';
import type { Log } from './data/log.ts';
import type { Store } from './data/openStore.ts';
import type { Ledger } from './jobs/ledger.ts';
import type { Reservations } from './jobs/reservations.ts';
import type { Plans } from './shop/plans.ts';
import type { Schedule } from './social/schedule.ts';

/** What the routes work with. */
export interface Service {
  origin: string;
  dataFolder: string;
  auth: Auth;
  store: Store;
  ledger: Ledger;
  reservations: Reservations;
  plans: Plans;
  tickets: Tickets;
  schedule: Schedule;
  offersScheduling: boolean;
  speech: Speech;
  log: Log;
  identify: (headers: Headers) => Promise<Identity>;
  standing: (person: Person) => Standing;
}

/**
 * Routes typed with this read `c.var.person` without a check, which holds only behind the
 * `signedIn` middleware.
 */
export type SignedIn = { Variables: { person: Person; credential: string } };

/** A refusal: `code` for programs, `message` a sentence for people. */
export const refuse = (c: Context, status: ContentfulStatusCode, code: string, message: string) =>
  c.json({ code, message }, status);

/** Lets only signed-in requests through, and tells the routes who asks. */
export const signedIn =
  ({ identify }: Service): MiddlewareHandler<SignedIn> =>
  async (c, next) => {
    const { person, credential } = await identify(c.req.raw.headers);
    if (!person) return refuse(c, 401, 'signed_out', 'Sign in first.');
    // Both values must be set before `next()`, because the handlers that read them run inside that
    // call.
    c.set('person', person);
    c.set('credential', credential);
    return next();
  };

/** The request's JSON, or undefined when it isn't any. */
export const jsonOf = (c: Context): Promise<unknown> => c.req.json().catch(() => undefined);
