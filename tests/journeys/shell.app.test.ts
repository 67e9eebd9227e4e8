import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchApp } from '../drivers/app.ts';
import { startBackend, type TestBackend } from '../drivers/backend.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

const folder = mkdtempSync(join(tmpdir(), 'tessary-shell-'));
const at = (...names: string[]) => join(folder, ...names);
let backend: TestBackend;
let env: Record<string, string>;

beforeAll(async () => {
  backend = await startBackend();
  const { email, password } = await backend.createAccount();
  env = { LUMVEX_API_ORIGIN: backend.origin, LUMVEX_ADMIN_EMAIL: email, LUMVEX_ADMIN_PASSWORD: password };
  const { path } = await spokenFootage({ seconds: 6 });
  mkdirSync(at('shoot'));
  for (const name of ['one.mp4', 'two.mp4', 'three.mp4', 'shoot/b.mp4', 'shoot/a.mp4'])
    cpSync(path, at(name));
  cpSync(new URL(import.meta.url), at('shoot/notes.txt'));
});

afterAll(async () => {
  await backend.remove();
  rmSync(folder, { recursive: true, force: true });
});

const named = (name: string) => `::-p-aria([name="${name}"])`;
const press = async (page: Page, name: string) => (await page.waitForSelector(named(name)))?.click();
const texts = (page: Page, selector: string) =>
  page.$$eval(selector, (elements) => elements.map(({ textContent }) => textContent));
const widthOf = (page: Page, name: string) =>
  page.$eval(`aside[aria-label="${name}"]`, (column) => column.getBoundingClientRect().width);
const rows = (page: Page, count: number) =>
  page.waitForFunction((n) => document.querySelectorAll('aside li').length === n, {}, count);

/** What would keep somebody from using the screen. */
async function barriers(page: Page): Promise<string[]> {
  await page.evaluate(AXE);
  return page.evaluate(async () => {
    // Half faded in, a text has too little contrast.
    await Promise.allSettled(document.getAnimations().map(({ finished }) => finished));
    // biome-ignore lint/suspicious/noExplicitAny: axe puts itself into the window.
    const { violations } = await (window as any).axe.run();
    return violations
      .filter(({ impact }: { impact: string }) => impact === 'critical' || impact === 'serious')
      .map(({ id, nodes }: { id: string; nodes: { html: string }[] }) => `${id}: ${nodes[0]?.html}`);
  });
}

test('files that are dropped go where they belong', async () => {
  await using app = await launchApp({ env });
  const { page } = app;
  await press(page, 'Edit');
  await app.drop('::-p-text(Drop a clip)', at('one.mp4'));
  await rows(page, 1);
  expect(await texts(page, 'aside li')).toEqual(['one.mp40:06 · Ready']);

  // Space plays although the button that was clicked has the focus.
  await press(page, 'Lock on');
  await page.keyboard.press('Space');
  await page.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 0.1);
  await page.keyboard.press('Space');

  await (await page.waitForSelector(named('Select one.mp4')))!.focus();
  await page.keyboard.press('Delete');
  await app.drop('::-p-text(Drop a clip)', at('one.mp4'), at('two.mp4'), at('three.mp4'));
  await page.waitForSelector(named('Remove camera 3, three.mp4'));

  await press(page, 'Edit');
  await app.drop('::-p-text(Drop a folder)', at('shoot'));
  await rows(page, 2);
  expect((await texts(page, 'aside li'))[0]).toBe('a.mp40:06 · WaitingSaves as a.mp4');
});

test('columns resize and fold by mouse and keys, and stay so after a restart', async () => {
  const userData = at('data');
  await using first = await launchApp({ env, userData });
  const { page } = first;
  await press(page, 'Edit');
  const edge = await page.waitForSelector(named('Resize Videos'));
  const { x, y } = (await edge!.clickablePoint())!;
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 40, y, { steps: 4 });
  await page.mouse.up();
  expect(await widthOf(page, 'Videos')).toBe(320);
  await edge!.focus();
  await page.keyboard.press('ArrowRight');
  expect(await widthOf(page, 'Videos')).toBe(328);
  await (await page.waitForSelector(named('Hide Style')))!.focus();
  await page.keyboard.press('Enter');
  expect(await widthOf(page, 'Style')).toBe(26);
  await first.close();

  await using second = await launchApp({ env, userData });
  await press(second.page, 'Edit');
  await second.page.waitForSelector(named('Show Style'));
  expect(await widthOf(second.page, 'Videos')).toBe(328);
});

test('the menus and the sheet work by keys alone, and no screen shuts anybody out', async () => {
  await using app = await launchApp({ env });
  const { page } = app;
  await press(page, 'Edit');
  expect(await barriers(page)).toEqual([]);
  await app.drop('::-p-text(Drop a clip)', at('one.mp4'));
  await rows(page, 1);

  await (await page.waitForSelector(named('Select one.mp4')))!.focus();
  await page.keyboard.down('Shift');
  await page.keyboard.press('F10');
  await page.keyboard.up('Shift');
  await page.waitForSelector('[role=menu]');
  expect(await barriers(page)).toEqual([]);
  await page.keyboard.press('End');
  await page.keyboard.press('Enter');
  await rows(page, 0);
  await press(page, 'Undo');

  await page.keyboard.type('?');
  await page.waitForSelector('[role=dialog]');
  expect(await barriers(page)).toEqual([]);
  await page.keyboard.type('?');
  await page.waitForSelector('[role=dialog]', { hidden: true });

  await press(page, 'Account');
  expect(await barriers(page)).toEqual([]);
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await page.waitForSelector('::-p-text(Back to the editor)');
  expect(await barriers(page)).toEqual([]);
  await page.keyboard.press('Escape');

  await press(page, 'Account');
  await press(page, 'Sign out');
  await page.waitForSelector('input[type=password]');
  expect(await barriers(page)).toEqual([]);
});

test('a row is drawn anew only when its own clip changes', async () => {
  await using app = await launchApp({ env });
  const { page } = app;
  await press(page, 'Edit');
  app.dialogs.open(...Array<string>(24).fill(at('one.mp4')));
  await press(page, 'Add videos');
  await rows(page, 24);
  const redrawn = await page.$$eval('aside li > button:first-child', async (buttons) => {
    // React leaves an element's newest props on it: a new record tells that the row was drawn.
    const key = Object.keys(buttons[0]!).find((name) => name.startsWith('__reactProps'))!;
    const propsOf = () => buttons.map((button) => (button as unknown as Record<string, unknown>)[key]);
    const before = propsOf();
    buttons[12]!.click();
    await new Promise(requestAnimationFrame);
    return propsOf().flatMap((props, row) => (props === before[row] ? [] : [row]));
  });
  expect(redrawn).toEqual([0, 12]);
});
