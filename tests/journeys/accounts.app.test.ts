/*
 * Drives the launched app through signing up, signing in, browser sign-in and server trouble, and
 * checks what the user sees and what stays on disk. One backend and one temporary folder are
 * started before the tests and shared by them. Each test launches the app on its own subfolder, so
 * a second launch on the same name continues with the state that the first one left. The steps
 * inside a test depend on their order: accounts, sessions and open work carry over from one step
 * to the next. The last test puts a relay between app and backend, and changes its behaviour while
 * the app runs.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchApp } from '../drivers/app.ts';
import { startBackend, type TestBackend } from '../drivers/backend.ts';
import { startHost } from '../drivers/host.ts';
import { makeNumberedVideo } from '../drivers/numberedVideo.ts';
import { startRelay } from '../drivers/relay.ts';

let backend: TestBackend;
let folder: string;

beforeAll(async () => {
  backend = await startBackend();
  // User data, clips and projects lie below this one folder, so a single recursive delete cleans
  // up after the tests.
  folder = mkdtempSync(join(tmpdir(), 'tessary-accounts-'));
});

afterAll(async () => {
  await backend.remove();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Launching twice with the same name is a restart of the same installation; a new name gives a
 * fresh one. Passing another origin puts something else, such as the relay, in the place of the
 * backend.
 */
const launch = (userData: string, origin = backend.origin) =>
  launchApp({ userData: join(folder, userData), env: { LUMVEX_API_ORIGIN: origin } });

/**
 * The waiting is the assertion here: the promise rejects if the text does not appear before the
 * timeout, so callers need no expect.
 */
const sees = (page: Page, text: string) => page.waitForSelector(`::-p-text(${text})`);
const press = async (page: Page, text: string) =>
  (await page.waitForSelector(`button::-p-text(${text})`))!.click();
const signedOut = (page: Page) => page.waitForSelector('input[type=password]');
const comeBack = (page: Page) => page.evaluate(() => window.dispatchEvent(new Event('focus')));
/**
 * Takes the number as the header formats it, with its thousands separator, for example '1,000'.
 * The text is passed in as an argument because the function runs in the page and can't see
 * variables of the test.
 */
const balance = (page: Page, tokens: string) =>
  page.waitForFunction(
    (wanted) => document.querySelector('header')?.textContent?.includes(wanted),
    {},
    `${tokens} tokens`,
  );

/**
 * Fills the form by keyboard and submits it, but does not wait for the outcome. The caller has to
 * wait for what it expects next, a balance, a message or a question, because the same helper
 * serves sign-ins that fail.
 */
async function signIn(page: Page, email: string, password: string): Promise<void> {
  await page.waitForSelector('[type=submit]:enabled');
  // Over the address of the last try.
  await page.click('input[type=email]', { count: 3 });
  // The triple click has selected the old address, so typing replaces it; without the selection
  // the new one would be added to it.
  await page.type('input[type=email]', email);
  // The password goes to whichever field has the focus, so this relies on the password field
  // following the email field in tab order.
  await page.keyboard.press('Tab');
  await page.keyboard.type(password);
  await page.keyboard.press('Enter');
}

async function signOut(page: Page): Promise<void> {
  await (await page.waitForSelector('button[aria-label=Account]'))!.click();
  await press(page, 'Sign out');
  // Waiting for the password field makes sure that the sign-in screen is back before the caller
  // goes on to type into it.
  await signedOut(page);
}

/** Every file below a folder that holds the text. */
const filesWith = (root: string, text: string): string[] =>
  readdirSync(root, { recursive: true, encoding: 'utf8' })
    .map((name) => join(root, name))
    .filter(
      (path) => statSync(path, { throwIfNoEntry: false })?.isFile() && readFileSync(path).includes(text),
    );

test('an account is created, kept over a restart, and gone after signing out', async () => {
  const email = 'ada@example.com';
  const password = 'correct horse battery';
  {
    // The app is closed when this block ends, so the next launch on 'one' really is a restart and
    // not a second instance beside a running one.
    await using app = await launch('one');
    const { page } = app;
    await press(page, 'New here?');
    await page.type('input[autocomplete=name]', 'Ada');
    await signIn(page, email, password);
    await balance(page, '0');
    // Fetching the link stands for the user opening the mail. The balance is 0 before it and 1,000
    // at the next launch.
    const answer = await fetch(backend.linkSentTo(email));
    expect(answer.ok).toBe(true);
  }
  let credential: string;
  {
    await using app = await launch('one');
    const { page } = app;
    await balance(page, '1,000');
    credential = await page.evaluate(() => window.lumvex.getSessionToken());
    expect(credential).not.toBe('');

    // The page can ask for the credential of a job, but never holds the cookie, and nobody writes it down.
    const kept = await page.evaluate(() => JSON.stringify({ ...localStorage }) + document.cookie);
    expect(kept).not.toContain(credential);
    expect(kept).not.toContain('session_token');
    // Searches for the part before the first dot only, so the cookie file is found even if the
    // rest of the credential is written there in another encoding.
    const holders = filesWith(join(folder, 'one'), credential.split('.')[0]!);
    // The mask drops the file type from the mode and keeps the permission bits: 0o100600 becomes
    // 0o600, readable and writable by the owner alone.
    expect(holders.map((path) => [basename(path), statSync(path).mode & 0o777])).toEqual([
      ['cookies.json', 0o600],
    ]);
    // Nor does the next account see what this one was working on, or take it away without a word.
    await press(page, 'Edit');
    const [video, project] = [join(folder, 'talk.mp4'), join(folder, 'Talk.tessary')];
    makeNumberedVideo(video, { sec: 1 });
    await app.drop('::-p-text(Drop a clip)', video);
    // The list item shows that the clip has arrived. Signing out earlier could leave no open work
    // for the next account to be asked about.
    await page.waitForSelector('aside li');
    await signOut(page);
    const other = await backend.createAccount();
    await signIn(page, other.email, other.password);
    // The other account is asked about the open work. Cancelling must leave it untouched, which
    // the first account checks by signing in again and finding its list item.
    await press(page, 'Cancel');
    await signIn(page, email, password);
    await page.waitForSelector('aside li');
    await signOut(page);
    await signIn(page, other.email, other.password);
    // The answer of the save dialog has to be set before the button that opens the dialog is
    // pressed.
    app.dialogs.save(project);
    // The wait for the navigation starts before the press; started afterwards, it could miss a
    // page load that was already over.
    await Promise.all([page.waitForNavigation(), press(page, 'Save it…')]);
    await page.waitForFunction(() => document.title === 'Tessary');
    await press(page, 'Edit');
    await sees(page, 'Drop a clip');
    // The other account has just saved this very file, yet the project still belongs to the first
    // account, so opening it is refused.
    await app.drop('header', project);
    await sees(page, 'This project was saved with another account.');
    await signOut(page);
    expect(app.host.log()).not.toContain(credential);
  }
  {
    await using app = await launch('one');
    await signedOut(app.page);
  }
  // The credential may contain percent escapes, so it is looked for both as it stands and decoded.
  // The backend's folder is searched too: it must not hold the password or the credential in plain
  // form.
  for (const secret of [credential, decodeURIComponent(credential), password]) {
    expect(filesWith(join(folder, 'one'), secret)).toEqual([]);
    expect(filesWith(backend.dataFolder, secret)).toEqual([]);
  }
});

test('the browser hands a sign-in back, once, and only to the one who asked', async () => {
  const account = await backend.createAccount();
  await using app = await launch('two');
  const { page, userData } = app;
  /** The system opens a link by starting the app again. */
  const openLink = (link: string) =>
    startHost({
      program: new URL('../../build/host/host.mjs', import.meta.url).pathname,
      args: [link],
      userData,
      workingFolder: folder,
      env: { TESSARY_USER_DATA: userData, TESSARY_HEADLESS: '1', TESSARY_TEST_DESK: '1' },
    }).exited;
  const begin = async (): Promise<URL> => {
    // Counting first makes the poll wait for a new address. Otherwise the second call could return
    // the one that the first call opened.
    const before = app.outside.opened.length;
    await press(page, 'Continue with Google');
    await expect.poll(() => app.outside.opened.length).toBe(before + 1);
    return new URL(app.outside.opened.at(-1)!);
  };

  const start = await begin();
  expect(start.pathname).toBe('/auth/desktop-start');
  // The browser shows the page; the user signs in on it and presses the link.
  const handedBack = await fetch(start, {
    method: 'POST',
    headers: { origin: backend.origin },
    body: new URLSearchParams({ email: account.email, password: account.password }),
  });
  // The link stands in an HTML attribute, where an ampersand is written as an entity. It has to be
  // turned back, or the query would split into wrong parameter names.
  const link = /href="(lumvex:[^"]+)"/.exec(await handedBack.text())![1]!.replaceAll('&amp;', '&');
  // The same link with another state must be turned down. It must not use up the pending sign-in
  // either, since the genuine link is opened right after it and has to work.
  await openLink(link.replace(/state=.*/, `state=${'0'.repeat(48)}`));
  await sees(page, "Google sign-in didn't complete.");
  await openLink(link);
  await balance(page, '1,000');

  await signOut(page);
  // A new sign-in is pending now, so the old link fails because it belongs to an earlier one, not
  // because nobody is waiting.
  await begin();
  await openLink(link);
  await sees(page, "Google sign-in didn't complete.");
  for (const secret of new URL(link).searchParams.values()) expect(app.host.log()).not.toContain(secret);
});

test('a backend that is down, slow or broken is told, and the page works again with it', async () => {
  await using relay = await startRelay(backend.origin);
  const { email, password } = await backend.createAccount();
  // Set before the launch, so that the app's first contact with the server already fails.
  relay.behave('down');
  await using app = await launch('three', relay.origin);
  const { page } = app;
  await sees(page, "Couldn't reach the server.");
  relay.behave({ status: 500, body: '{}' });
  await signIn(page, email, password);
  await sees(page, 'The server has a problem (error 500).');
  const line = await page.waitForSelector('[role=alert]');
  // The alert names only what failed. The reason is shown apart from it, which is why the exact
  // text is compared here.
  expect(await line!.evaluate(({ textContent }) => textContent)).toBe("Couldn't sign in.");
  relay.behave({ status: 200, body: '<html>' });
  await press(page, 'Sign in');
  await sees(page, "The server's answer couldn't be read.");
  relay.behave('pass');
  await press(page, 'Sign in');
  await balance(page, '1,000');

  // An empty answer signs nobody out, and the page finds back by itself.
  relay.behave({ status: 200, body: '{}' });
  // The focus event makes the page ask the server again, as when the user returns to the window.
  await comeBack(page);
  await sees(page, 'offline');
  relay.behave('pass');
  await page.waitForSelector('::-p-text(offline)', { hidden: true });

  relay.behave('slow');
  await page.reload();
  await sees(page, 'The server is taking too long to answer.');
  relay.behave('pass');
  await balance(page, '1,000');

  // A lost session shows the sign-in screen and says why.
  relay.behave({ status: 401, body: '{}' });
  await comeBack(page);
  await sees(page, 'Your session expired. Please sign in again.');
  await signedOut(page);

  // Neither a sign-out that the server never got nor a late profile keeps the user in.
  relay.behave('pass');
  // The 401 was made up by the relay, so the session on the backend is still valid and a reload
  // brings the balance back without a new sign-in.
  await page.reload();
  await balance(page, '1,000');
  relay.behave('slow');
  await comeBack(page);
  // The profile request must be waiting in the relay before the user signs out. Without this poll
  // the relay could change to 'down' too early, and no late answer would be tested.
  await expect.poll(() => relay.held()).toContain('/api/me');
  relay.behave('down');
  await signOut(page);
  relay.behave('pass');
  // Asks through the app's own bridge once the server can be reached again: the profile is
  // refused, the credential is empty and the password field is still there.
  const late = await page.evaluate(async () => {
    const { status } = await window.lumvex.apiFetch(`${window.lumvexConfig.backendOrigin}/api/me`, {});
    return [status, await window.lumvex.getSessionToken(), !!document.querySelector('input[type=password]')];
  });
  expect(late).toEqual([401, '', true]);
});
