/*
 * Exercises accounts over HTTP against one running backend, so routes, auth library and limits are
 * tested together. That backend is shared by all the tests and counts tries and messages per
 * address, which is why tests that make accounts use separate addresses. Links are taken from the
 * messages the backend wrote, and sessions are carried by clients that each hold their own cookie
 * or key.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { backendClient, startBackend, type TestBackend } from '../../tests/drivers/backend.ts';
import { WELCOME_TOKENS } from './standing.ts';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend({ demoKey: 'a-demo-key' });
});
afterAll(() => backend.remove());

const password = 'correct horse';
/**
 * Messages hold absolute links, while the request helpers take a path.
 */
const pathOf = (link: string) => link.replace(backend.origin, '');

test('a new account verifies its address by the message, and then has its free tokens, once', async () => {
  const email = 'new@example.com';
  const { status, cookies } = await backend.ask('/api/auth/sign-up/email', { email, password, name: 'New' });
  expect(status).toBe(200);
  // Signing up already opens a session, so this client is signed in before its address is
  // verified.
  const ask = backendClient(backend.origin, { cookie: cookies.join('; ') });
  expect((await ask('/api/me')).body).toMatchObject({
    user: { email, name: 'New' },
    balance: 0,
    canUseAi: false,
  });
  // The caller is known, so the answer is 403 and not 401: a job costs tokens, and those need a
  // verified address.
  const refused = await ask('/api/jobs/start', { mode: 'edit', durationSec: 10 });
  expect([refused.status, refused.body.code]).toEqual([403, 'email_unverified']);

  const link = pathOf(backend.linkSentTo(email));
  // Both visits redirect, yet the balance below is 1,000 and not 2,000: the welcome tokens are
  // booked with the account id as their unique reference.
  for (let visit = 0; visit < 2; visit++) expect((await backend.ask(link)).status).toBe(302);
  expect((await ask('/api/me')).body).toMatchObject({
    balance: WELCOME_TOKENS,
    canUseAi: true,
    features: { socialScheduling: false },
  });
  const again = await ask('/api/auth/send-verification-email', { email });
  expect(again.body.code).toBe('EMAIL_ALREADY_VERIFIED');
});

test('verification messages to one address are limited', async () => {
  const email = 'often@example.com';
  await backend.ask('/api/auth/sign-up/email', { email, password, name: 'Often' });
  const { ask } = await backend.signIn(email, password);
  const statuses = [];
  // Six requests meet a limit of five an hour. The message sent by signing up doesn't use up one
  // of them, because the limit counts requests to this path.
  for (let press = 0; press < 6; press++)
    statuses.push((await ask('/api/auth/send-verification-email', { email })).status);
  expect(statuses).toEqual([200, 200, 200, 200, 200, 429]);
});

test('a person sees and ends their sessions, and changes name and password', async () => {
  const person = await backend.person();
  const other = await backend.signIn(person.email, person.password);
  const third = await backend.signIn(person.email, person.password);
  const { body: sessions } = await person.ask('/api/auth/list-sessions');
  // One session from creating the person and one from each of the two sign-ins above.
  expect(sessions).toHaveLength(3);
  // The credential is the encoded cookie value, a token followed by a dot and its signature.
  // Cutting from the last dot leaves the token as the list shows it: `abc.def` becomes `abc`.
  const own = decodeURIComponent(other.credential).replace(/\.[^.]*$/, '');
  expect(sessions.map(({ token }: { token: string }) => token)).toContain(own);

  await person.ask('/api/auth/revoke-session', { token: own });
  expect((await other.ask('/api/me')).status).toBe(401);
  await person.ask('/api/auth/update-user', { name: 'Ada' });
  // Renamed in one session and read through another, which shows that no session keeps an old copy
  // of the name.
  expect((await third.ask('/api/me')).body.user.name).toBe('Ada');

  // Reused below with only the current password replaced, so the wrong password is the sole reason
  // for the first refusal.
  const change = { currentPassword: 'wrong', newPassword: 'a new password', revokeOtherSessions: true };
  expect((await person.ask('/api/auth/change-password', change)).status).toBe(400);
  const changed = await person.ask('/api/auth/change-password', {
    ...change,
    currentPassword: person.password,
  });
  expect(changed.status).toBe(200);
  // `revokeOtherSessions` has ended this session too, although it took no part in the change.
  expect((await third.ask('/api/me')).status).toBe(401);
  await expect(backend.signIn(person.email, person.password)).rejects.toThrow('401');
  const { ask } = await backend.signIn(person.email, change.newPassword);
  expect((await ask('/api/auth/list-accounts')).body).toMatchObject([{ providerId: 'credential' }]);
  await ask('/api/auth/sign-out', {});
  expect((await ask('/api/me')).status).toBe(401);
});

test('a forgotten password is replaced by the link of a message, which works once', async () => {
  const person = await backend.person();
  // Posts as a browser's form does: a URLSearchParams body makes fetch send the form content type.
  const form = (path: string, fields: Record<string, string>) =>
    fetch(`${backend.origin}${path}`, {
      method: 'POST',
      headers: { origin: backend.origin },
      body: new URLSearchParams(fields),
    });
  await form('/auth/reset-password', { email: person.email });
  const path = pathOf(backend.linkSentTo(person.email));
  // Read after the message was written, so that its log line is there: it may name the recipient,
  // but not the link's token, the password or the session.
  const log = readFileSync(join(backend.dataFolder, 'backend.log'), 'utf8');
  expect(log).toContain(person.email);
  for (const secret of [path.split('=')[1]!, person.password, person.credential])
    expect(log).not.toContain(secret);
  expect((await form(path, { password: 'another one' })).status).toBe(200);
  // The first use consumed the token, so the same link is refused even with an acceptable
  // password.
  expect((await form(path, { password: 'and another' })).status).toBe(400);
  // A reset ends the sessions that were open before it, without being asked to.
  expect((await person.ask('/api/me')).status).toBe(401);
  await backend.signIn(person.email, 'another one');
});

test('the browser hands the app a session of its own, by a token that works once', async () => {
  const { email, password: secret } = await backend.createAccount();
  // 16 characters three times give 48, within the 16 to 128 that the page accepts.
  const state = '0123456789abcdef'.repeat(3);
  const page = await fetch(`${backend.origin}/auth/desktop-start?state=${state}`, {
    method: 'POST',
    headers: { origin: backend.origin },
    body: new URLSearchParams({ email, password: secret }),
  });
  // The new session is meant for the app, so the browser must not receive its cookie.
  expect(page.headers.getSetCookie()).toEqual([]);
  // The link is read out of HTML, where `&` is written as `&amp;`. Unless that is undone, the
  // second parameter would be parsed under the name `amp;state`.
  const link = (await page.text()).match(/href="(lumvex:[^"]+)"/)?.[1]?.replaceAll('&amp;', '&');
  const { host, searchParams } = new URL(link!);
  expect([host, searchParams.get('state')]).toEqual(['auth', state]);
  const verify = () => backend.ask('/api/auth/one-time-token/verify', { token: searchParams.get('token') });
  const { status, cookies } = await verify();
  expect(status).toBe(200);
  const ask = backendClient(backend.origin, { cookie: cookies.join('; ') });
  expect((await ask('/api/me')).body.user.email).toBe(email);
  expect((await verify()).status).toBe(400);
});

test('a request with a cookie from another origin, or from none, changes nothing', async () => {
  const person = await backend.person();
  // Built by hand, so that the session is valid in every request and only the origin differs.
  const cookie = `better-auth.session_token=${person.credential}`;
  // Another host, another port of this machine, the word browsers send for an opaque origin, and
  // an empty value.
  for (const origin of ['http://evil.example', 'http://localhost:1', 'null', '']) {
    const ask = backendClient(backend.origin, { cookie, origin });
    expect((await ask('/api/jobs/start', { mode: 'edit', durationSec: 60 })).status, origin).toBe(403);
    expect((await ask('/api/auth/sign-out', {})).status, origin).toBe(403);
  }
  // The session still answers and the balance is whole, so neither the sign-out nor the job took
  // effect.
  expect((await person.ask('/api/me')).body.balance).toBe(WELCOME_TOKENS);
});

test('the demo key, and no other, acts as the demo user', async () => {
  const asks = (key: string) => backendClient(backend.origin, { authorization: `Bearer ${key}` });
  expect((await asks('a-demo-key')('/api/me')).body.user.id).toBe('demo');
  expect((await asks('another-key')('/api/me')).status).toBe(401);
  expect((await backend.ask('/api/me')).status).toBe(401);
});

test('guessing a password is bounded, also for somebody who is signed in', async () => {
  const { ask, email, password: right } = await backend.person();
  // Refused before any password is hashed, and a try all the same.
  const guess = () => ask('/api/auth/change-password', { currentPassword: 'guess', newPassword: '' });
  // 21 tries at once against a limit of 20: exactly one is refused, because a try is checked and
  // recorded without an await in between.
  const statuses = await Promise.all(Array.from({ length: 21 }, async () => (await guess()).status));
  expect(statuses.filter((status) => status === 429)).toHaveLength(1);
  // Signing in draws on the same count for this address, so even the right password is turned away
  // now.
  await expect(backend.signIn(email, right)).rejects.toThrow('429');
  expect((await ask('/api/auth/verify-password', { password: right })).status).toBe(404);
});

test('a name of megabytes is refused, at sign-up and later', async () => {
  // Far above the limit of 200 characters, and sent to both endpoints that store a name.
  const name = 'n'.repeat(7_000_000);
  const signUp = await backend.ask('/api/auth/sign-up/email', { email: 'long@example.com', password, name });
  const change = await (await backend.person()).ask('/api/auth/update-user', { name });
  expect([signUp.status, change.status]).toEqual([400, 400]);
});
