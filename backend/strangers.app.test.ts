/*
 * Asks a running backend for things that it has to turn down: requests without a session, other
 * people's data, tickets on the wrong page, foreign hosts and redirects, and values of the wrong
 * kind. The tests share one backend and one person, so accounts connected or names changed in one
 * test are still there in the next. Forms go through `sendForm`, and paths that must arrive
 * exactly as written through `statusOf`.
 */
import { get } from 'node:http';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBackend, type TestBackend } from '../tests/drivers/backend.ts';

let backend: TestBackend;
let person: Awaited<ReturnType<TestBackend['person']>>;
beforeAll(async () => {
  backend = await startBackend();
  person = await backend.person();
});
afterAll(() => backend.remove());

/**
 * Redirects are not followed, so a test can read the status and the `location` itself. A full
 * address, such as a ticket's, passes through `new URL` with its own origin.
 */
const sendForm = (url: string, fields: Record<string, string>) =>
  fetch(new URL(url, backend.origin), {
    method: 'POST',
    headers: { origin: backend.origin },
    body: new URLSearchParams(fields),
    redirect: 'manual',
  });

/** `fetch` would tidy the path and name the host itself. */
const statusOf = (path: string, headers = {}) =>
  new Promise((resolve, reject) => {
    // Only the status matters, but the body must still be drained, or the connection would stay
    // occupied.
    get(backend.origin, { path, headers }, (answer) => resolve(answer.resume().statusCode)).on(
      'error',
      reject,
    );
  });

// The id `any` belongs to nothing: a 401 instead of a 404 shows that the session is checked before
// the id is looked up.
test.each([
  'GET /api/me',
  'POST /api/jobs/estimate',
  'POST /api/jobs/start',
  'POST /api/jobs/any/fail',
  'POST /api/jobs/any/settle',
  'POST /api/ai/preview',
  'POST /api/ai/autoedit',
  'GET /api/presets',
  'PUT /api/presets',
  'POST /api/stripe/checkout',
  'POST /api/stripe/portal',
  'GET /api/auth/list-accounts',
  'GET /api/auth/list-sessions',
  'POST /api/auth/revoke-other-sessions',
  'GET /api/social/accounts',
  'POST /api/social/connect',
  'POST /api/social/caption',
  'GET /api/social/schedule',
  'POST /api/social/schedule',
  'DELETE /api/social/schedule/any',
])('%s needs a session', async (request) => {
  const [method, path] = request.split(' ') as [string, string];
  expect((await backend.ask(path, method === 'GET' ? undefined : {}, method)).status).toBe(401);
});

test('one account reaches neither the styles nor the sessions of another', async () => {
  const stranger = await backend.person();
  await person.ask('/api/presets', { presets: [{ name: 'Mine', config: {} }] }, 'PUT');
  expect((await stranger.ask('/api/presets')).body).toEqual({ presets: [] });
  // A real token of the person's own session, since a made-up one would be refused whoever sent
  // it. The stranger's answers are not checked; what counts is that the person is still signed in
  // afterwards.
  const [{ token }] = (await person.ask('/api/auth/list-sessions')).body;
  await stranger.ask('/api/auth/revoke-session', { token });
  await stranger.ask('/api/auth/revoke-other-sessions', {});
  expect((await person.ask('/api/me')).status).toBe(200);
});

test('a ticket opens the page that it was made for, and no other', async () => {
  // The ticket is genuine and unused, and only the page in front of it is swapped, so the 410 is
  // owed to the page alone.
  const { url } = (await person.ask('/api/social/connect', {})).body;
  for (const page of ['/shop/checkout', '/shop/plan'])
    expect((await sendForm(url.replace('/social/connect', page), {})).status).toBe(410);
});

test('a name of another website, or a way out of the downloads, gets nothing', async () => {
  expect(await statusOf('/pricing', { host: 'evil.example' })).toBe(403);
  // Nine paths: the dots plain, encoded once and encoded twice, each with a slash, an encoded
  // slash and an encoded backslash. Any error status will do.
  for (const way of ['..', '%2e%2e', '%252e%252e'])
    for (const slash of ['/', '%2f', '%5c'])
      expect(await statusOf(`/downloads/${way}${slash}secret`)).toBeGreaterThanOrEqual(400);
});

// Browsers read `//host` as another website, treat a backslash like a slash, and drop a tab within
// an address, so the middle three targets all lead away although they begin with a slash. `%j`
// keeps the control characters readable in the test's name.
test.each(['https://evil.example', '//evil.example', '/\\evil.example', '/\t/evil.example', '/\u0001'])(
  'no page leads on to %j',
  async (target) => {
    const { email, password } = person;
    const signedIn = await sendForm(`/auth/sign-in?next=${encodeURIComponent(target)}`, { email, password });
    expect(signedIn.headers.get('location')).toBe('/dashboard/account');
    // The target is glued to our own origin, so the connect route sees a familiar host and the
    // path alone carries the trick: `//evil.example` is still `//evil.example` in `pathname`.
    const { url } = (await person.ask('/api/social/connect', { redirectUrl: backend.origin + target })).body;
    const connected = await sendForm(url, { platform: 'tiktok', name: '@ada' });
    expect(connected.headers.get('location')).toBe('/dashboard/account?connected=tiktok');
    const query = `token=x&callbackURL=${encodeURIComponent(target)}`;
    expect((await backend.ask(`/api/auth/verify-email?${query}`)).status).toBe(403);
  },
);

test('what people typed is shown as text', async () => {
  // Closes an attribute and its tag, then opens a script, so it would show up both inside a
  // field's value and in plain text.
  const typed = '"><script>';
  await person.ask('/api/auth/update-user', { name: typed });
  await sendForm((await person.ask('/api/social/connect', {})).body.url, {
    platform: 'youtube',
    name: typed,
  });
  const account = (await person.ask('/dashboard/account')).body;
  const form = await (await sendForm('/auth/sign-in?create', { name: typed, email: typed })).text();
  for (const page of [account, form]) {
    // Three parts mean two escaped copies: the person's name and the account's on one page, the
    // name and the email on the other.
    expect(page.split('&quot;&gt;&lt;script&gt;')).toHaveLength(3);
    expect(page).not.toContain('<script');
  }
});

test('a value of the wrong kind is refused or passed over, and breaks nothing', async () => {
  // Turning this object into a string throws, so a handler that converts a value instead of
  // checking its type would fail here.
  const odd = { toString: 1 };
  // The caption is the one case that passes: its text is good, and the odd platform falls back to
  // TikTok.
  for (const [path, body, status] of [
    ['/api/auth/sign-in/email', { email: odd, password: 'x' }, 400],
    ['/api/auth/update-user', { name: odd }, 400],
    ['/api/stripe/checkout', { packIndex: odd }, 400],
    ['/api/social/caption', { text: 'Hello there.', platform: odd }, 200],
  ] as const)
    expect((await person.ask(path, body)).status, path).toBe(status);
});
