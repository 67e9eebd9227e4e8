import { isAPIError } from 'better-auth/api';
import type { Auth } from './createAuth.ts';

export interface EntryForm {
  email?: string;
  password?: string;
  /** Present: make a new account of this name. */
  name?: string;
}

/** Signs in or creates an account: the new session's cookies, or the sentence that says why not. */
export async function enter(
  auth: Auth,
  { email = '', password = '', name }: EntryForm,
  userAgent: string,
): Promise<{ cookies: string[] } | { error: string }> {
  const headers = new Headers({ 'user-agent': userAgent });
  try {
    const answer =
      name === undefined
        ? await auth.api.signInEmail({ body: { email, password }, headers, returnHeaders: true })
        : await auth.api.signUpEmail({
            body: { email, password, name: name.trim() || email.split('@')[0]! },
            headers,
            returnHeaders: true,
          });
    return { cookies: answer.headers.getSetCookie() };
  } catch (error) {
    if (!isAPIError(error)) throw error;
    if (error.statusCode === 429) return { error: error.message };
    return {
      error:
        name === undefined
          ? "Couldn't sign in. Check your email and password."
          : "Couldn't create your account. That email may already be in use.",
    };
  }
}
