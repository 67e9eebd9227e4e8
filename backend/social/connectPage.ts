/*
 * Shows a form for whoever holds a "connect" ticket, and stores the chosen platform and the typed
 * name for the ticket's account. A valid form leads back to the path kept in the ticket; any other
 * shows the page again with an error and status 400.
 */
import { Hono } from 'hono';
import { html } from 'hono/html';
import { errorLine, formOf, localPath, sayPage, showPage } from '../pages/showPage.ts';
import type { Service } from '../service.ts';
import { isPlatform, PLATFORMS } from './schedule.ts';

/** Names a social account to plan posts for. */
export function connectPage({ tickets, schedule }: Service) {
  const app = new Hono();

  app.on(['GET', 'POST'], '/social/connect/:ticket', async (c) => {
    const ticket = tickets.read<{ back: string }>(c.req.param('ticket'), 'connect', Date.now());
    if (!ticket)
      return sayPage(c, 'This page has expired', 'Press "Connect account" in Tessary again.', {
        menu: false,
        status: 410,
      });
    let error: string | undefined;
    if (c.req.method === 'POST') {
      const { platform, name = '' } = await formOf(c);
      // The browser's `required` accepts a name of nothing but spaces, so it is trimmed before the
      // check.
      if (isPlatform(platform) && name.trim()) {
        // Cut again here, since `maxlength` binds only the browser's form.
        schedule.connect(ticket.account, platform, name.trim().slice(0, 100));
        // `localPath` admits no query string, so the "?" added here is the only one: "/a/b"
        // becomes "/a/b?connected=" and the platform's key.
        return c.redirect(`${localPath(ticket.details.back)}?connected=${platform}`, 303);
      }
      error = 'Choose a platform and type the name of your account there.';
    }
    return showPage(c, {
      title: 'Connect an account',
      menu: false,
      status: error ? 400 : 200,
      body: html`<h1>Connect an account</h1>
<p>Tessary keeps your schedule on this computer. <strong>Nothing is posted:</strong> this service isn't linked to any platform, and never asks for your password there.</p>
<form method="post">${errorLine(error)}
<label>Platform<select name="platform">${Object.entries(PLATFORMS).map(([key, label]) => html`<option value="${key}">${label}</option>`)}</select></label>
<label>Name of your account<input name="name" placeholder="@yourhandle" required maxlength="100" autofocus></label>
<button>Connect</button></form>`,
    });
  });
  return app;
}
