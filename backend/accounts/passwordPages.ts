/*
 * Serves the pages behind the links in messages. The verified page only reports an outcome, since
 * the library's own route has checked the token before it redirects there. The reset page is two
 * forms at one address: without a `token` query it requests a link, with one it sets the new
 * password. A refusal by the auth library falls through to the same form, now with an error line.
 */
import { isAPIError } from 'better-auth/api';
import { Hono } from 'hono';
import { html } from 'hono/html';
import { MIN_PASSWORD_LENGTH } from '../../shared/account/password.ts';
import { errorLine, formOf, sayPage, showPage } from '../pages/showPage.ts';
import type { Service } from '../service.ts';

/** Where the links of our messages lead: a verified address, a new password. */
export function passwordPages({ auth, dataFolder }: Service) {
  const app = new Hono();

  app.get('/auth/verified', (c) =>
    c.req.query('error')
      ? sayPage(
          c,
          'This link no longer works',
          'A link works for a day. Press "Resend email" in Tessary to get a new one.',
          { menu: false, status: 400 },
        )
      : sayPage(
          c,
          'Your email is verified',
          'Your free tokens are in your account. Go back to Tessary: it shows them by itself.',
          {
            menu: false,
          },
        ),
  );

  app.on(['GET', 'POST'], '/auth/reset-password', async (c) => {
    const token = c.req.query('token');
    const form = c.req.method === 'POST' ? await formOf(c) : null;
    let error: string | undefined;
    if (form)
      try {
        // Only an absent token selects the request for a link; an empty `?token=` is tried as a
        // token and refused.
        if (token === undefined) {
          await auth.api.requestPasswordReset({ body: { email: form.email ?? '' } });
          // The wording is the same whether or not the address has an account.
          return sayPage(
            c,
            'Look for our message',
            `If ${form.email} has an account, a message with a link is on its way. This service sends no mail: it keeps its messages in ${dataFolder}/outbox.`,
          );
        }
        await auth.api.resetPassword({ body: { newPassword: form.password ?? '', token } });
        return sayPage(
          c,
          'Your password is changed',
          'You are signed out everywhere. Sign in with the new password, here or in Tessary.',
        );
      } catch (failure) {
        // Only refusals by the auth library become a sentence on the page; other failures go on to
        // the caller.
        if (!isAPIError(failure)) throw failure;
        // A used or expired link gets its own wording, while others, such as a password that is
        // too short, keep the library's message.
        error =
          failure.body?.code === 'INVALID_TOKEN'
            ? 'This link no longer works. Ask for a new one.'
            : (failure.message ?? 'That did not work. Try again.');
      }
    // Neither form has an action, so each posts back to the current address and the token stays in
    // its query.
    const body =
      token === undefined
        ? html`<h1>Forgot your password?</h1><p>We send you a link to choose a new one.</p>
<form method="post">${errorLine(error)}
<label>Email<input name="email" type="email" autocomplete="username" required autofocus></label>
<button>Send the link</button></form>`
        : html`<h1>Choose a new password</h1><p>Every device that is signed in now will be signed out.</p>
<form method="post">${errorLine(error)}
<label>New password (${MIN_PASSWORD_LENGTH} characters or more)<input name="password" type="password" minlength="${MIN_PASSWORD_LENGTH}" autocomplete="new-password" required autofocus></label>
<button>Change password</button></form>
<p class="under"><a href="/auth/reset-password">Ask for a new link</a></p>`;
    return showPage(c, { title: 'Password', body, status: error ? 400 : 200 });
  });
  return app;
}
