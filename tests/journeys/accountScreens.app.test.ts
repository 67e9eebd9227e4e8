/*
 * Plays the account side of the app in one real window: running out of tokens and buying more,
 * connecting an account for posting, and changing the account's settings. The tests share the
 * window, its clip and the signed-in person, and they run in order. The last one ends the session
 * that `desk.person` asks with and changes the password, so a test that needs either must come
 * before it. Pages opened in the system's browser are answered by posting their forms, and the
 * relay supplies the server failures.
 */
import { readFileSync } from 'node:fs';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { click, named, pressKeys, texts } from '../drivers/window/editorWindow.ts';
import { type ExportWindow, MAIN_BUTTON, openExportWindow } from '../drivers/window/exportWindow.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

let desk: ExportWindow;

beforeAll(async () => {
  const sentences = ['Welcome back to the show.', 'Today we talk about growing a small business.'];
  // Not awaited here, so the footage is made while the window opens; `dropClip` below needs it
  // finished.
  const talk = spokenFootage({ sentences, width: 640, height: 360 });
  desk = await openExportWindow({ offersScheduling: true });
  await page().evaluate(() =>
    localStorage.setItem('lumvex.vocabulary', '[{"from":"tessery","to":"Tessary"}]'),
  );
  // The reload lets the page start with the stored word, which the last test makes it forget.
  await page().reload();
  await desk.dropClip((await talk).path);
  await desk.stopFollowingSpeaker();
  await click(page(), 'Transcript');
  // A timeout of 0 means no limit of its own, as the transcript takes as long as the engine needs;
  // the hook's time limit still applies.
  await page().waitForSelector('[role=option]', { timeout: 0 });
});
afterEach(() => pressKeys(page(), 'Escape'));
afterAll(() => desk[Symbol.asyncDispose]());

/**
 * A function, because `desk` is only set once `beforeAll` has run.
 */
const page = () => desk.app().page;
const soon = <T>(read: () => T) => expect.poll(read, { interval: 20 });
const textOf = async (selector: string) => (await texts(page(), selector)).join();
const says = (text: string) => soon(() => textOf('body')).toContain(text);
/**
 * Waits for an enabled button, so a press can't fall on one that is still busy. The label may be
 * just a part of the button's text.
 */
const press = async (label: string) =>
  (await page().waitForSelector(`button:enabled::-p-text(${label})`))!.click();

/** Sends the form of the page that the app has opened in the system's browser. */
async function answerInBrowser(path: string, fields: Record<string, string> = {}): Promise<void> {
  // The app opens the page some time after the press. Checking the path also keeps an earlier page
  // from being answered: the last address may still be the checkout when the connect page is
  // wanted.
  await soon(() => desk.app().outside.opened.at(-1)).toContain(path);
  const headers = { origin: desk.backend.origin };
  await fetch(desk.app().outside.opened.at(-1)!, {
    method: 'POST',
    headers,
    body: new URLSearchParams(fields),
  });
}

test('too few tokens lead to the shop, and the balance rises on the way back', async () => {
  // Spends the whole balance on the server without the page knowing, at ten seconds a token: a
  // balance of 30 would start a job of 300 seconds. The button later asks for 1 more token at a
  // price of 1, so nothing is left.
  await desk.person.ask('/api/jobs/start', { mode: 'edit', durationSec: (await desk.balance()) * 10 });
  // The page still shows the old balance: the server refuses.
  desk.app().dialogs.save(desk.at('out/refused.mp4'));
  await desk.confirmExport();
  await says('Not enough tokens left for this export. Buy more to carry on.');
  await press('Close');
  await soon(() => textOf(MAIN_BUTTON)).toBe('Need 1 more token · 1 tokens');
  await page().click(MAIN_BUTTON);
  await says('£6 inc. VAT');
  desk.relay.behave('down');
  await press('Top up 200');
  await says("Checkout didn't open.");
  desk.relay.behave('pass');
  await press('Top up 200');
  await answerInBrowser('/shop/checkout/');
  await soon(async () => {
    // Stands in for the person's return from the browser. It is repeated at every poll, since the
    // payment may not have been booked at the first one.
    await page().evaluate(() => window.dispatchEvent(new Event('focus')));
    return textOf('main');
  }).toContain('200 tokens available');
  expect(await desk.inspect('shop')).toEqual([]);
  await press('Back to editor');
  await soon(() => textOf(MAIN_BUTTON)).toBe('Export · 1 tokens');
});

test('the posting dialog connects an account and has a caption written', async () => {
  await click(page(), 'Schedule');
  await press('Connect account');
  await answerInBrowser('/social/connect/', { platform: 'tiktok', name: '@ada' });
  await press('refresh');
  await (await page().waitForSelector('label::-p-text(@ada)'))!.click();
  await press('Generate caption');
  // "business" occurs in the second spoken sentence, so the caption has to draw on what was said
  // in the clip.
  await soon(() => page().$eval('textarea', ({ value }) => value)).toMatch(/business/i);
  // The dialog has to survive both presses: the steps below still look at it and move within it.
  await pressKeys(page(), 'Escape', 'Escape');
  expect(await desk.inspect('posting-dialog')).toEqual([]);
  // Twenty stops of the Tab key, and the focus must not leave the dialog at any of them.
  for (let stops = 0; stops < 20; stops++) {
    await pressKeys(page(), 'Tab');
    expect(await page().evaluate(() => !!document.activeElement?.closest('dialog'))).toBe(true);
  }
  await press('Close');
  expect(await textOf('dialog')).toBe('');
});

test('the account screen changes name and password, ends a session, forgets a word and saves the logs', async () => {
  await click(page(), 'Account');
  // Set before the screen opens, so that its first requests fail.
  desk.relay.behave({ status: 503, body: '' });
  await click(page(), 'Account settings');
  await says("Couldn't load your sessions.");
  // While the server gives no answer, the screen must not claim a way of signing in.
  expect(await textOf('main')).not.toContain('Google');
  desk.relay.behave('pass');
  await says('Email & password sign-in');
  await pressKeys(page(), 'Escape');
  await click(page(), 'Account');
  await click(page(), 'Account settings');
  await soon(() => textOf('main li:first-child')).toMatch(/^Tessary app · .*This device/);
  expect(await desk.inspect('account')).toEqual([]);

  await page().locator('input[placeholder="Your name"]').fill('  Ada L ');
  await press('Save');
  await says('Saved.');
  // Asked of the server rather than the page: the blanks around the name must be gone from what
  // was stored.
  expect((await desk.person.ask('/api/me')).body.user.name).toBe('Ada L');

  await press('Revoke');
  // The revoked session is the one `desk.person` asks with, so its requests are refused from here
  // on. The window keeps its own session.
  await soon(async () => (await desk.person.ask('/api/me')).status).toBe(401);

  const changePassword = async (current: string, next: string, again: string) => {
    for (const [name, value] of Object.entries({ current, next, confirm: again }))
      await page().locator(`input[name=${name}]`).fill(value);
    await press('Change password');
  };
  // Both the current password and the repetition are wrong; the mismatch is what must be reported.
  await changePassword('wrong', 'abc', 'abd');
  await says("New passwords don't match.");
  await changePassword('wrong', 'a new password', 'a new password');
  await says('check your current password.');
  desk.relay.behave({ status: 503, body: '' });
  // The current password is right this time, so the message must blame the server. The same change
  // succeeds below, which shows that the failed attempt altered nothing.
  await changePassword(desk.person.password, 'a new password', 'a new password');
  await says('The server has a problem (error 503).');
  desk.relay.behave('pass');
  await page().click('input[name=others]');
  await changePassword(desk.person.password, 'a new password', 'a new password');
  await says('Password changed.');
  await says('This device');
  // Signs in at the backend itself, so the new password is tried and not just the page's message
  // believed.
  await desk.backend.signIn(desk.person.email, 'a new password');

  await page().click(named('Forget tessery'));
  await says('Nothing yet');
  desk.app().dialogs.save(desk.at('logs.txt'));
  await press('Export logs');
  await says(`Saved logs to ${desk.at('logs.txt')}`);
  expect(readFileSync(desk.at('logs.txt'), 'utf8')).toContain('Tessary');
});
