/*
 * Lets people in through one HTML form that two pages share. `admit` shows the form until `enter`
 * yields the cookies of a new session, and each page then uses them differently: the web page sets
 * them in this browser and redirects, the desktop page trades them for a one-time token inside a
 * link that opens the app. Signing out passes the library's cookies on in the same way as signing
 * in.
 */
import { type Context, Hono } from 'hono';
import { html } from 'hono/html';
import { MIN_PASSWORD_LENGTH } from '../../shared/account/password.ts';
import { errorLine, formOf, localPath, type Markup, sayPage, showPage } from '../pages/showPage.ts';
import type { Service } from '../service.ts';
import type { Auth } from './createAuth.ts';
import { type EntryForm, enter } from './enter.ts';

/**
 * What differs between the two pages that share the form.
 */
interface Entrance {
  /** The page's path and query, without the choice between the two forms. */
  path: string;
  /** Titles of the form that signs in and of the one that makes an account. */
  titles: [string, string];
  lead: string;
  userAgent: string;
  menu?: boolean;
}

function entryForm(
  { path, titles, lead }: Entrance,
  create: boolean,
  form: EntryForm,
  error?: string,
): Markup {
  // Appending with `&` relies on the path having a query already, as in
  // `/auth/desktop-start?state=…&create`.
  const other = create ? path : `${path}&create`;
  // After a refusal the name and email are filled in again but the password is not, so the cursor
  // goes there; otherwise it goes to the first field.
  const first = (field: string) =>
    field === (error ? 'password' : create ? 'name' : 'email') ? 'autofocus' : '';
  return html`<h1>${titles[create ? 1 : 0]}</h1><p>${lead}</p>
<form method="post">
${errorLine(error)}
${create ? html`<label>Name<input name="name" autocomplete="name" ${first('name')} value="${form.name ?? ''}"></label>` : ''}
<label>Email<input name="email" type="email" autocomplete="username" required ${first('email')} value="${form.email ?? ''}"></label>
<label>Password<input name="password" type="password" minlength="${MIN_PASSWORD_LENGTH}" required ${first('password')} autocomplete="${create ? 'new-password' : 'current-password'}"></label>
<button>${create ? 'Create account' : 'Sign in'}</button>
</form>
<p class="under"><a href="${other}">${create ? 'Have an account? Sign in' : 'New here? Create an account'}</a>
${create ? '' : html`<a href="/auth/reset-password">Forgot password?</a>`}</p>`;
}

/** Shows the form until it lets somebody in; then answers the cookies of their new session. */
async function admit(c: Context, auth: Auth, entrance: Entrance): Promise<string[] | Response> {
  // Presence decides, not the value: `&create` reads as an empty string and still selects the new
  // account.
  const create = c.req.query('create') !== undefined;
  const show = (form: EntryForm, error?: string) =>
    showPage(c, {
      title: entrance.titles[create ? 1 : 0],
      body: entryForm(entrance, create, form, error),
      menu: entrance.menu,
      status: error ? 400 : 200,
    });
  if (c.req.method !== 'POST') return show({});
  // `enter` takes an undefined name for signing in, so a new account posted without one must carry
  // an empty string.
  const { email, password, name = '' } = await formOf(c);
  const form = create ? { email, password, name } : { email, password };
  const entered = await enter(auth, form, entrance.userAgent);
  // Callers tell the two results apart with `Array.isArray`: an array means somebody was let in, a
  // Response is the page to send.
  return 'error' in entered ? show(form, entered.error) : entered.cookies;
}

const keep = (c: Context, cookies: string[]) => {
  // Without `append`, each cookie would replace the one before it.
  for (const cookie of cookies) c.header('Set-Cookie', cookie, { append: true });
};

/** Signing in on the web, and signing the desktop app in through the browser. */
export function signInPages({ auth }: Service) {
  const app = new Hono();

  app.on(['GET', 'POST'], '/auth/sign-in', async (c) => {
    // Kept in the form's path as well, so the destination survives a switch between the two forms.
    const next = localPath(c.req.query('next'));
    const admitted = await admit(c, auth, {
      path: `/auth/sign-in?${new URLSearchParams({ next })}`,
      titles: ['Sign in', 'Create account'],
      lead: 'Your account on this computer.',
      userAgent: c.req.header('user-agent') ?? '',
    });
    if (!Array.isArray(admitted)) return admitted;
    keep(c, admitted);
    // With 303 the browser follows by GET, so reloading the next page doesn't post the password
    // again.
    return c.redirect(next, 303);
  });

  app.post('/auth/sign-out', async (c) => {
    const { headers } = await auth.api.signOut({ headers: c.req.raw.headers, returnHeaders: true });
    // These cookies expire the session's cookie; unless they are passed on, the browser would keep
    // sending the old one.
    keep(c, headers.getSetCookie());
    return c.redirect('/auth/sign-in', 303);
  });

  app.on(['GET', 'POST'], '/auth/desktop-start', async (c) => {
    const state = c.req.query('state') ?? '';
    // Checked on GET and POST alike, before any form is shown or session made: 16 to 128 letters,
    // digits, underscores or hyphens.
    if (!/^[\w-]{16,128}$/.test(state))
      return sayPage(c, 'Start from Tessary', 'Open Tessary and sign in with your browser from there.', {
        menu: false,
        status: 400,
      });
    const admitted = await admit(c, auth, {
      path: `/auth/desktop-start?${new URLSearchParams({ state })}`,
      titles: ['Sign in to Tessary', 'Create an account for Tessary'],
      lead: "This service isn't linked to Google: use your email. Tessary is waiting for you.",
      // The session belongs to the app, not to this browser: it is listed as the app's, and its cookie isn't set here.
      userAgent: `Tessary ${c.req.header('user-agent') ?? ''}`,
      menu: false,
    });
    if (!Array.isArray(admitted)) return admitted;
    // Turns Set-Cookie lines into one Cookie header by dropping their attributes: `a=1; Path=/`
    // and `b=2; HttpOnly` become `a=1; b=2`.
    const cookie = admitted.map((text) => text.split(';')[0]).join('; ');
    // Fresh headers tie the token to the session just made, and not to one that this browser may
    // already have.
    const { token } = await auth.api.generateOneTimeToken({ headers: new Headers({ cookie }) });
    // The state goes back unchanged beside the token; URLSearchParams encodes both.
    const link = `lumvex://auth?${new URLSearchParams({ token, state })}`;
    return showPage(c, {
      title: "You're signed in",
      menu: false,
      goTo: link,
      body: html`<h1>You're signed in</h1>
<p>Tessary opens by itself. If it doesn't, press the button.</p>
<div class="stack"><a class="button" href="${link}">Open Tessary</a></div>`,
    });
  });
  return app;
}
