import { Hono } from 'hono';
import { html } from 'hono/html';
import { errorLine, formOf, localPath, type Markup, sayPage, showPage } from '../pages/showPage.ts';
import type { Service } from '../service.ts';
import { enter } from './enter.ts';

interface FormView {
  title: string;
  lead: string;
  /** The form of a new account also asks for a name. */
  create: boolean;
  /** This page's path and query without the choice of form. */
  path: string;
  form?: Record<string, string>;
  error?: string;
}

function signInForm({ title, lead, create, path, form = {}, error }: FormView): Markup {
  const other = create ? path : `${path}${path.includes('?') ? '&' : '?'}create`;
  return html`<h1>${title}</h1><p>${lead}</p>
<form method="post">
${errorLine(error)}
${create ? html`<label>Name<input name="name" autocomplete="name" ${error ? '' : 'autofocus'} value="${form.name ?? ''}"></label>` : ''}
<label>Email<input name="email" type="email" autocomplete="username" required ${error || create ? '' : 'autofocus'} value="${form.email ?? ''}"></label>
<label>Password<input name="password" type="password" minlength="8" required ${error ? 'autofocus' : ''} autocomplete="${create ? 'new-password' : 'current-password'}"></label>
<button>${create ? 'Create account' : 'Sign in'}</button>
</form>
<p class="under"><a href="${other}">${create ? 'Have an account? Sign in' : 'New here? Create an account'}</a>
${create ? '' : html`<a href="/auth/reset-password">Forgot password?</a>`}</p>`;
}

/** Signing in on the web, and signing the desktop app in through the browser. */
export function signInPages({ auth }: Service) {
  const app = new Hono();

  app.on(['GET', 'POST'], '/auth/sign-in', async (c) => {
    const next = localPath(c.req.query('next'));
    const create = c.req.query('create') !== undefined;
    const view = {
      title: create ? 'Create account' : 'Sign in',
      lead: 'Your account on this computer.',
      create,
      path: `/auth/sign-in?${new URLSearchParams({ next })}`,
    };
    if (c.req.method === 'GET') return showPage(c, { title: view.title, body: signInForm(view) });
    const form = await formOf(c);
    const entered = await enter(
      auth,
      create ? { name: '', ...form } : { email: form.email, password: form.password },
      c.req.header('user-agent') ?? '',
    );
    if ('error' in entered) {
      const body = signInForm({ ...view, form, error: entered.error });
      return showPage(c, { title: view.title, body, status: 400 });
    }
    for (const cookie of entered.cookies) c.header('Set-Cookie', cookie, { append: true });
    return c.redirect(next, 303);
  });

  app.post('/auth/sign-out', async (c) => {
    const { headers } = await auth.api.signOut({ headers: c.req.raw.headers, returnHeaders: true });
    for (const cookie of headers.getSetCookie()) c.header('Set-Cookie', cookie, { append: true });
    return c.redirect('/auth/sign-in', 303);
  });

  app.on(['GET', 'POST'], '/auth/desktop-start', async (c) => {
    const state = c.req.query('state') ?? '';
    if (!/^[\w-]{16,128}$/.test(state))
      return sayPage(c, 'Start from Tessary', 'Open Tessary and sign in with your browser from there.', {
        menu: false,
        status: 400,
      });
    const create = c.req.query('create') !== undefined;
    const view = {
      title: create ? 'Create an account for Tessary' : 'Sign in to Tessary',
      lead: 'Tessary on this computer is waiting for you.',
      create,
      path: `/auth/desktop-start?${new URLSearchParams({ state })}`,
    };
    if (c.req.method === 'GET')
      return showPage(c, { title: view.title, body: signInForm(view), menu: false });
    const form = await formOf(c);
    // A session of the app's own: signing out in the browser must not end it.
    const entered = await enter(
      auth,
      create ? { name: '', ...form } : { email: form.email, password: form.password },
      `Tessary ${c.req.header('user-agent') ?? ''}`,
    );
    if ('error' in entered) {
      const body = signInForm({ ...view, form, error: entered.error });
      return showPage(c, { title: view.title, body, menu: false, status: 400 });
    }
    const cookie = entered.cookies.map((text) => text.split(';')[0]).join('; ');
    const { token } = await auth.api.generateOneTimeToken({ headers: new Headers({ cookie }) });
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
