import type { Context } from 'hono';
import { html } from 'hono/html';
import type { ContentfulStatusCode } from 'hono/utils/http-status';

export type Markup = ReturnType<typeof html>;

interface Page {
  title: string;
  body: Markup;
  /** Forms are narrow, lists in the middle, a choice of cards wide. */
  width?: 'middle' | 'wide';
  /** Pages that the app opens for one purpose lead nowhere else. */
  menu?: boolean;
  /** Where the browser goes by itself. */
  goTo?: string;
  status?: ContentfulStatusCode;
}

const POLICY =
  "default-src 'none'; style-src 'self'; font-src 'self'; form-action 'self'; base-uri 'none'; frame-ancestors 'none'";

export function showPage(c: Context, { title, body, width, menu = true, goTo, status = 200 }: Page) {
  c.header('Content-Security-Policy', POLICY);
  // "no-referrer" would also blank the origin of our own forms, which is what tells them from a stranger's.
  c.header('Referrer-Policy', 'same-origin');
  c.header('Cache-Control', 'no-store');
  const links = html`<a href="/pricing">Pricing</a><a href="/dashboard/account">Account</a>`;
  return c.html(
    html`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title} · Tessary</title>
<link rel="stylesheet" href="/assets/look.css">
${goTo ? html`<meta http-equiv="refresh" content="0;url=${goTo}">` : ''}
</head>
<body>
<header><b>Tessary</b>${menu ? links : ''}</header>
<main class="${width ?? ''}">${body}</main>
</body>
</html>`,
    status,
  );
}

/** A page that says one thing. */
export const sayPage = (c: Context, title: string, text: string, rest: Omit<Page, 'title' | 'body'> = {}) =>
  showPage(c, { title, body: html`<h1>${title}</h1><p>${text}</p>`, ...rest });

export const errorLine = (text: string | undefined): Markup | '' =>
  text ? html`<p class="error" role="alert">${text}</p>` : '';

/** A redirect target from a request; anything but a plain local path becomes the account page. */
export const localPath = (value: unknown): string =>
  typeof value === 'string' && /^(\/[\w-]+)+$/.test(value) ? value : '/dashboard/account';

/** The texts of a submitted form. */
export async function formOf(c: Context): Promise<Record<string, string>> {
  const form = await c.req.parseBody().catch(() => ({}));
  return Object.fromEntries(
    Object.entries(form).filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
  );
}
