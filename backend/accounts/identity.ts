import { createHash, timingSafeEqual } from 'node:crypto';
import { DEMO_USER_EMAIL } from '../../shared/account/demoUser.ts';
import type { Auth } from './createAuth.ts';

export interface Person {
  id: string;
  email: string;
  name: string;
  /** Until then an account may look around, but not start anything that costs tokens. */
  verified: boolean;
}

export interface Identity {
  person: Person | null;
  /** The session token or demo key of the request, without its signature; empty when there is none. */
  credential: string;
}

const DEMO_USER: Person = { id: 'demo', email: DEMO_USER_EMAIL, name: 'Demo', verified: true };
const SESSION_COOKIE = 'better-auth.session_token';

const decoded = (text: string) => {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
};

const sameText = (a: string, b: string) => {
  const digest = (text: string) => createHash('sha256').update(text).digest();
  return timingSafeEqual(digest(a), digest(b));
};

/** Identifies the caller by the session cookie, or by the same value (or the demo key) as a bearer token. */
export function createIdentity(auth: Auth, demoKey: string) {
  return async (headers: Headers): Promise<Identity> => {
    const bearer = /^bearer (.+)$/i.exec(headers.get('authorization') ?? '')?.[1]?.trim();
    if (bearer && demoKey && sameText(bearer, demoKey)) return { person: DEMO_USER, credential: demoKey };
    const signed = bearer && decoded(bearer);
    const session = await auth.api.getSession({
      headers: signed ? new Headers({ cookie: `${SESSION_COOKIE}=${encodeURIComponent(signed)}` }) : headers,
    });
    if (!session) return { person: null, credential: signed ? signed.replace(/\.[^.]*$/, '') : '' };
    const { id, email, name, emailVerified } = session.user;
    return { person: { id, email, name, verified: emailVerified }, credential: session.session.token };
  };
}
