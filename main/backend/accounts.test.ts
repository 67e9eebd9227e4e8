/*
 * Drives backend access, the browser sign-in, the sign-in at start and the account scope against a
 * fake cookie jar, so that what would go over the network can be read from `sent`. Clocks, time
 * limits and answers are set by hand, which lets waits of seconds or minutes pass at once. Each
 * test has a temporary folder of its own, so neither the owner cache nor the record of a finished
 * sign-in carries over.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { CookieJar } from '../../desktop/types.ts';
import { credentialId, projectOwner } from './accountKeys.ts';
import { createAccountScope } from './accountScope.ts';
import { createBackendAccess } from './backendAccess.ts';
import { createDesktopAuth } from './desktopAuth.ts';
import { devAutoLogin } from './devAutoLogin.ts';
import { createOwnerCache } from './ownerCache.ts';

const BACKEND = 'http://localhost:4000';
const env = { LUMVEX_API_ORIGIN: BACKEND };

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'tessary-owner-'));
});
afterEach(() => {
  // Fake timers left on by one test would stall real waits in the next.
  vi.useRealTimers();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
});

/** A cookie jar that keeps what tests put in and remembers what was sent. */
function fakeCookies(answer: (url: string) => Response | Promise<Response> = () => new Response('{}')) {
  const kept = new Map<string, string>();
  const sent: { url: string; init: RequestInit }[] = [];
  const jar: CookieJar = {
    async fetch(url, init = {}) {
      sent.push({ url, init });
      return answer(url);
    },
    // The jar ignores which address it is asked about and hands out all it keeps.
    get: async () => [...kept].map(([name, value]) => ({ name, value })),
    remove: async (_url, name) => void kept.delete(name),
    clear: async () => kept.clear(),
  };
  return { jar, kept, sent };
}

describe('a request of the page', () => {
  it('goes out with three headers of its own and the origin', async () => {
    const { jar, sent } = fakeCookies();
    const access = createBackendAccess({ cookies: jar, isPackaged: true, env });
    // The mixed case matters: `AUTHORIZATION` has to arrive under its lower-case name.
    const headers = { 'content-type': 'application/json', cookie: 'stolen=1', AUTHORIZATION: 'Bearer k' };
    await access.apiFetch(`${BACKEND}/api/presets`, { method: 'PUT', headers, body: '{}' });
    expect(sent[0]?.init).toMatchObject({
      method: 'PUT',
      headers: { origin: BACKEND, 'content-type': 'application/json', authorization: 'Bearer k' },
    });
    // `toMatchObject` lets extra keys pass, so the missing cookie needs a check of its own.
    expect(sent[0]?.init.headers).not.toHaveProperty('cookie');
  });

  // The first address becomes port 40001: it begins with the backend's origin as text, yet is
  // another origin. The 7 stands for a page that passes no string at all.
  it.each([`${BACKEND}1/api/me`, 'https://evil.example/api/me', 'file:///etc/passwd', 7])(
    'never goes to %s',
    async (url) => {
      const { jar, sent } = fakeCookies();
      const access = createBackendAccess({ cookies: jar, isPackaged: true, env });
      expect(await access.apiFetch(url, undefined)).toEqual({ status: 403, ok: false, body: '' });
      expect(sent).toEqual([]);
    },
  );

  it.each([
    ['/api/jobs/estimate', 20],
    ['/api/jobs/start', 60],
  ])('to %s is given up after %d s', async (path, seconds) => {
    vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(AbortSignal.abort());
    // The real `fetch` takes the jar's place because the fake one ignores signals. Given a signal
    // that is already aborted it rejects at once, so the seconds are seen only in the message.
    const access = createBackendAccess({ cookies: { ...fakeCookies().jar, fetch }, isPackaged: true, env });
    await expect(access.apiFetch(BACKEND + path, {})).rejects.toThrow(
      `The server did not respond within ${seconds}s. (LMX-API-2002)`,
    );
  });

  it('to sign out forgets the session also when the server fails, but not one begun meanwhile', async () => {
    // The new session arrives while the sign-out is still being answered. Removing cookies by name
    // alone afterwards would delete it, so the value from before the request has to count.
    const { jar, kept } = fakeCookies(() => {
      kept.set('better-auth.session_token', 'new');
      return new Response('', { status: 500 });
    });
    kept.set('better-auth.session_token', 'old');
    kept.set('__Secure-better-auth.session_token', 'old');
    const access = createBackendAccess({ cookies: jar, isPackaged: true, env });
    await access.apiFetch(`${BACKEND}/api/auth/sign-out`, { method: 'POST' });
    expect([...kept]).toEqual([['better-auth.session_token', 'new']]);
  });
});

it('takes the demo key before the secure cookie before the plain one', async () => {
  const { jar, kept } = fakeCookies();
  // Access is created anew for each question with its own environment, while the jar is shared.
  // Each step adds a stronger credential and leaves the weaker ones in place, which is what proves
  // the order.
  const credentialWith = (more: object) =>
    createBackendAccess({ cookies: jar, isPackaged: true, env: { ...env, ...more } }).sessionCredential();
  expect(await credentialWith({})).toBe('');
  kept.set('better-auth.session_token', 'plain');
  expect(await credentialWith({})).toBe('plain');
  kept.set('__Secure-better-auth.session_token', 'secure');
  expect(await credentialWith({})).toBe('secure');
  expect(await credentialWith({ DEMO_ACCESS_KEY: 'demo' })).toBe('demo');
});

it.each([
  ['https://api.example', true],
  ['http://127.0.0.1:4000', true],
  ['http://10.0.0.9', false],
])('the profile read at %s carries the credential: %s', async (origin, carries) => {
  // The profile is read with the global `fetch`, not through the jar, so the spy sits there. The
  // 401 makes the result null in every row; the rows differ only in whether the secret was sent.
  const sent = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response('', { status: 401 }));
  const access = createBackendAccess({
    cookies: fakeCookies().jar,
    isPackaged: true,
    env: { LUMVEX_API_ORIGIN: origin },
  });
  expect(await access.readMe('secret')).toBeNull();
  expect(JSON.stringify(sent.mock.calls).includes('secret')).toBe(carries);
});

describe('the browser hand-off', () => {
  const begin = () => {
    const { jar, sent } = fakeCookies();
    let time = 0;
    // The opened address is the one place where the state can be seen, so the test takes it from
    // there to build its links.
    const opened: string[] = [];
    const auth = createDesktopAuth({
      base: () => BACKEND,
      cookies: jar,
      now: () => time,
      openExternal: async (url) => void opened.push(url),
    });
    expect(auth.beginDesktopAuth()).toBe(true);
    const state = new URL(opened[0] ?? '').searchParams.get('state') ?? '';
    const link = (given: string) => `lumvex://auth?token=t&state=${given}`;
    return { auth, sent, state, link, later: (ms: number) => (time += ms) };
  };

  it('trades one good link, once, also after a wrong one', async () => {
    const { auth, sent, state, link } = begin();
    // 48 hexadecimal digits are 24 bytes.
    expect(state).toMatch(/^[0-9a-f]{48}$/);
    expect(await auth.completeDesktopAuth(link('0'.repeat(48)))).toBe(false);
    expect(await auth.completeDesktopAuth('lumvex://auth?state=x')).toBe(false);
    // Both calls start before either has finished, so the state must be used up before the
    // exchange is awaited. Were it cleared afterwards, both could send the token.
    expect(
      await Promise.all([auth.completeDesktopAuth(link(state)), auth.completeDesktopAuth(link(state))]),
    ).toEqual([true, false]);
    expect(sent.map(({ url }) => url)).toEqual([`${BACKEND}/api/auth/one-time-token/verify`]);
  });

  it('refuses a link after ten minutes, and one of an earlier start', async () => {
    const late = begin();
    // One millisecond past ten minutes, told by the clock that was handed in.
    late.later(600_001);
    expect(await late.auth.completeDesktopAuth(late.link(late.state))).toBe(false);
    const twice = begin();
    // A second start replaces the state, so the link made from the first one no longer fits.
    twice.auth.beginDesktopAuth();
    expect(await twice.auth.completeDesktopAuth(twice.link(twice.state))).toBe(false);
  });
});

describe('the sign-in at start', () => {
  const account = { ...env, LUMVEX_ADMIN_EMAIL: 'a@b', LUMVEX_ADMIN_PASSWORD: 'pw' };
  const start = (jar: CookieJar, more = {}) =>
    devAutoLogin(jar, join(folder, 'once'), { ...account, ...more });

  it('never sends the password in the clear to another machine', async () => {
    const { jar, sent } = fakeCookies();
    await start(jar, { LUMVEX_API_ORIGIN: 'http://10.0.0.9' });
    // An empty password counts as no account, so this start sends nothing either.
    await start(jar, { LUMVEX_ADMIN_PASSWORD: '' });
    expect(sent).toEqual([]);
    await start(jar);
    // Matching against a list also demands that exactly one request went out. With `redirect:
    // 'error'` the password cannot follow a redirect to another address.
    expect(sent).toMatchObject([{ init: { redirect: 'error' } }]);
  });

  it.each([
    ['another backend’s', {}],
    [
      'the local one’s, once signed in',
      { TESSARY_BACKEND_PID: String(process.pid), TESSARY_SIGN_IN_ONCE: 'one' },
    ],
  ])('lets the window open after five seconds without an answer: %s', async (_, more) => {
    // The file holds the same mark as `TESSARY_SIGN_IN_ONCE` in the second row, which makes that
    // row one that has signed in before. Though its backend process is alive, the limit of five
    // seconds must hold.
    writeFileSync(join(folder, 'once'), 'one');
    const timeout = vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(AbortSignal.abort());
    // Passes only if the aborted request does not make `start` reject.
    await start({ ...fakeCookies().jar, fetch }, more);
    expect(timeout.mock.calls).toEqual([[5000]]);
  });

  it('waits for the local backend as long as its process lives', async () => {
    vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.abort());
    let refusals = 3;
    const { jar, sent } = fakeCookies(async () => {
      // With 3 refusals the first three requests throw and the fourth is answered.
      if (refusals-- > 0) throw new Error('ECONNREFUSED');
      return new Response('{}');
    });
    await start(jar, { TESSARY_BACKEND_PID: String(process.pid) });
    // The null signal shows that no time limit was put on the request; the fake jar would not have
    // noticed an aborted one.
    expect(sent.at(-1)).toMatchObject({ url: `${BACKEND}/api/auth/sign-in/email`, init: { signal: null } });

    refusals = Number.POSITIVE_INFINITY;
    // `spawnSync` returns after the process has ended, so this id belongs to a dead one. As
    // refusals never run out now, the call comes back only if the retries stop with the process.
    await start(jar, { TESSARY_BACKEND_PID: String(spawnSync('true').pid) });
  });

  it('with the account of the first start is tried until it worked, and then never again', async () => {
    // The first run gets 500 and leaves no mark, the second gets 200, and the third sends nothing.
    // The last 200 is left for the new account below.
    const statuses = [500, 200, 200];
    const { jar, sent } = fakeCookies(() => new Response('{}', { status: statuses.shift() }));
    for (let run = 0; run < 3; run++) await start(jar, { TESSARY_SIGN_IN_ONCE: 'one account' });
    expect(sent).toHaveLength(2);
    await start(jar, { TESSARY_SIGN_IN_ONCE: 'a new account' });
    expect(sent).toHaveLength(3);
  });
});

describe('the account scope', () => {
  it('is nobody’s when the user changes during the look-up', async () => {
    let credential = 'one';
    const owners = createOwnerCache(join(folder, 'owner.json'));
    const scope = createAccountScope({
      credential: async () => credential,
      userIdOf: async (value) => {
        // Switches the user between the two reads of the credential in `current()`. The second
        // call then finds 'two' both times and succeeds.
        if (value === 'one') credential = 'two';
        return `user of ${value}`;
      },
      owners,
    });
    expect(await scope.current()).toBeNull();
    const session = await scope.current();
    expect(session && (await scope.isCurrent(session))).toBe(true);
    // Keys are hexadecimal digests, which cannot contain these words by chance, since o, t, u and
    // others are not hexadecimal digits.
    expect(readFileSync(join(folder, 'owner.json'), 'utf8')).not.toMatch(/one|two|user/);
  });

  it('asks again only half a minute after a failed look-up, also when the clock was set back', async () => {
    vi.useFakeTimers();
    const userIdOf = vi.fn(async () => null);
    const owners = createOwnerCache(join(folder, 'owner.json'));
    const scope = createAccountScope({ credential: async () => 'c', userIdOf, owners });
    await scope.current();
    // Moves the wall clock only; the wait is measured with `performance.now()`, which goes on from
    // where it was.
    vi.setSystemTime(0);
    vi.advanceTimersByTime(29_999);
    await scope.current();
    expect(userIdOf).toHaveBeenCalledTimes(1);
    // At exactly 30,000 ms the time is no longer below `failedUntil`, so the lookup starts again.
    vi.advanceTimersByTime(1);
    await scope.current();
    expect(userIdOf).toHaveBeenCalledTimes(2);
  });

  it('forgets the first of nine credentials, in memory and on disk', async () => {
    let credential = '';
    const userIdOf = vi.fn(async (value: string) => value);
    const owners = createOwnerCache(join(folder, 'owner.json'));
    const scope = createAccountScope({ credential: async () => credential, userIdOf, owners });
    // The loop assigns the outer variable that the scope reads. Nine different credentials pass
    // through a memory of eight, so '1' drops out when '9' comes, and the closing '2' is still
    // known.
    for (credential of '1234567892') await scope.current();
    expect(['1', '2'].map((value) => owners.get(credentialId(value)))).toEqual([null, projectOwner('2')]);
    credential = '1';
    await scope.current();
    // The closing '2' caused no lookup, while the forgotten '1' was asked for a second time.
    expect(userIdOf.mock.calls.join('')).toBe('1234567891');
  });

  it('knows the last owner while the backend hangs', async () => {
    const owners = createOwnerCache(join(folder, 'owner.json'));
    const answered = createAccountScope({ credential: async () => 'c', userIdOf: async () => 'ada', owners });
    const owner = await answered.owner();
    // A second scope has an empty memo and shares only `owners`, so its answer can come from
    // nowhere else while its own lookup hangs.
    const hanging = createAccountScope({
      credential: async () => 'c',
      userIdOf: () => new Promise(() => {}),
      owners,
    });
    vi.useFakeTimers();
    const answer = hanging.owner();
    // Just the time that `owner()` waits for a lookup before it turns to the stored owner.
    await vi.advanceTimersByTimeAsync(250);
    expect(owner).toMatch(/^[0-9a-f]{32}$/);
    expect(await answer).toBe(owner);
  });
});
