import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchApp, type TestApp } from '../drivers/app.ts';
import { startBackend, type TestBackend } from '../drivers/backend.ts';
import { startHost } from '../drivers/host.ts';

let backend: TestBackend;
let folder: string;

beforeAll(async () => {
  backend = await startBackend();
  folder = mkdtempSync(join(tmpdir(), 'tessary-accounts-'));
});

afterAll(async () => {
  await backend.remove();
  rmSync(folder, { recursive: true, force: true });
});

const launch = (userData: string, origin = backend.origin) =>
  launchApp({ userData: join(folder, userData), env: { LUMVEX_API_ORIGIN: origin } });

const sees = (page: Page, text: string) => page.waitForSelector(`::-p-text(${text})`);
const press = async (page: Page, text: string) =>
  (await page.waitForSelector(`button::-p-text(${text})`))!.click();
const signedOut = (page: Page) => page.waitForSelector('input[type=password]');
const balance = (page: Page, tokens: string) =>
  page.waitForFunction(
    (wanted) => document.querySelector('header')?.textContent?.includes(wanted),
    {},
    `${tokens} tokens`,
  );

async function signIn(page: Page, email: string, password: string): Promise<void> {
  await signedOut(page);
  await page.type('input[type=email]', email);
  await page.type('input[type=password]', password);
  await page.keyboard.press('Enter');
}

async function signOut(page: Page): Promise<void> {
  await (await page.waitForSelector('button[aria-label=Account]'))!.click();
  await press(page, 'Sign out');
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
    await using app = await launch('one');
    const { page } = app;
    await press(page, 'New here?');
    await page.type('input[autocomplete=name]', 'Ada');
    await signIn(page, email, password);
    await balance(page, '0');
    const answer = await fetch(backend.linkSentTo(email));
    expect(answer.ok).toBe(true);
  }
  let credential: string;
  {
    await using app = await launch('one');
    const { page } = app;
    await balance(page, '300');
    credential = await page.evaluate(() => window.lumvex.getSessionToken());
    expect(credential).not.toBe('');

    // The page can ask for the credential of a job, but never holds the cookie, and nobody writes it down.
    const kept = await page.evaluate(() => JSON.stringify({ ...localStorage }) + document.cookie);
    expect(kept).not.toContain(credential);
    expect(kept).not.toContain('session_token');
    // Nor does the next account see what this one was working on.
    await press(page, 'Edit');
    await app.drop('::-p-text(Drop a clip)', fileURLToPath(import.meta.url));
    await page.waitForSelector('aside li');
    await signOut(page);
    const other = await backend.createAccount();
    await Promise.all([page.waitForNavigation(), signIn(page, other.email, other.password)]);
    await press(page, 'Edit');
    await sees(page, 'Drop a clip');
    await signOut(page);
    expect(app.host.log()).not.toContain(credential);
  }
  {
    await using app = await launch('one');
    await signedOut(app.page);
  }
  for (const secret of [credential, decodeURIComponent(credential), password]) {
    expect(filesWith(join(folder, 'one'), secret)).toEqual([]);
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
  const link = /href="(lumvex:[^"]+)"/.exec(await handedBack.text())![1]!.replaceAll('&amp;', '&');
  await openLink(link.replace(/state=.*/, `state=${'0'.repeat(48)}`));
  await sees(page, "Google sign-in didn't complete.");
  await openLink(link);
  await balance(page, '300');
});

test('a backend that is down, broken or no backend at all is told, and the page works again with it', async () => {
  let answer = { status: 500, body: '{}' };
  const relay = createServer(async (request, response) => {
    if (answer.status !== 0) {
      response.writeHead(answer.status, { 'content-type': 'text/html' }).end(answer.body);
      return;
    }
    const chunks: Buffer[] = [];
    for await (const chunk of request) chunks.push(chunk);
    const reply = await fetch(backend.origin + request.url, {
      method: request.method,
      headers: { ...(request.headers as Record<string, string>), origin: backend.origin },
      body: chunks.length > 0 ? Buffer.concat(chunks) : undefined,
    });
    response.writeHead(reply.status, { 'set-cookie': reply.headers.getSetCookie() }).end(await reply.text());
  }).listen(0, '127.0.0.1');
  await new Promise((resolve) => relay.once('listening', resolve));
  const { email, password } = await backend.createAccount();
  try {
    await using app: TestApp = await launch(
      'three',
      `http://127.0.0.1:${(relay.address() as AddressInfo).port}`,
    );
    const { page } = app;
    await signIn(page, email, password);
    await sees(page, "Couldn't sign in.");
    answer = { status: 200, body: '<html>' };
    await press(page, 'Sign in');
    await sees(page, "Couldn't sign in.");
    answer = { status: 0, body: '' };
    await press(page, 'Sign in');
    await balance(page, '300');

    // A lost session shows the sign-in screen and says why.
    answer = { status: 401, body: '{}' };
    await page.evaluate(() => window.dispatchEvent(new Event('focus')));
    await sees(page, 'Your session expired. Please sign in again.');
    await signedOut(page);
  } finally {
    relay.closeAllConnections();
    relay.close();
  }
});
