import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { beforeAll, expect, test } from 'vitest';
import { lastingProcesses, launchApp } from '../tests/drivers/app.ts';
import { buildProgram } from '../tests/drivers/buildProgram.ts';
import { startHost } from '../tests/drivers/host.ts';
import { scratchFolder } from '../tests/drivers/scratchFolder.ts';
import { openScreen } from '../tests/drivers/screen.ts';

let program: string;
beforeAll(async () => {
  program = await buildProgram('tests/fixtures/shellHost.ts');
});

test('a window shows its page, speaks with the host and keeps what belongs to it', async () => {
  await using app = await launchApp({ program });
  const { page, host } = app;
  await host.logged('"ready-to-show" true');
  await page.waitForFunction("document.title === 'Shell test'");
  await page.evaluate("document.title = 'Mine'; desktopSend('hello')");
  await page.waitForFunction("heard.includes('heard hello')");
  expect(await page.title()).toBe('Shell test');

  await page.evaluate("window.keys = []; addEventListener('keydown', (event) => keys.push(event.key))");
  await page.keyboard.down('Control');
  for (const key of ['s', 'k'] as const) await page.keyboard.press(key);
  await page.keyboard.down('Shift');
  await page.keyboard.press('S');
  for (const key of ['Shift', 'Control'] as const) await page.keyboard.up(key);
  expect(await page.evaluate('keys')).toEqual(['Control', 'k', 'Shift']);
  await host.logged('"menu" "Control+Shift+S"');
  expect(host.log()).not.toContain('"menu" "Control+S"');

  await page.click('#other');
  await host.logged('"new-window" "https://example.com/other"');
  await page.evaluate("window.open('https://example.com/script')");
  await host.logged('"new-window" "https://example.com/script"');
  await page.evaluate("location.href = 'https://example.com/away'");
  await host.logged('"navigate" "will-navigate" "https://example.com/away"');
  expect(page.url()).toBe('http://app.tessary.localhost/');
  expect(await page.browser().pages()).toHaveLength(1);

  const folder = scratchFolder();
  const files = [join(folder, 'ä film, 1.mp4'), folder];
  writeFileSync(files[0]!, 'film');
  await app.drop('#drop', ...files);
  await host.logged(JSON.stringify(JSON.stringify(files)));
  // What a drop falls on may go while the host looks for the paths.
  await page.evaluate(`DragEvent.prototype.stopImmediatePropagation = function () {
    Event.prototype.stopImmediatePropagation.call(this);
    this.target.replaceWith(this.target.cloneNode(true));
  }`);
  await app.drop('#drop', folder);
  await host.logged(JSON.stringify(JSON.stringify([folder])));

  expect(
    await page.evaluate("navigator.permissions.query({ name: 'geolocation' }).then(({ state }) => state)"),
  ).toBe('denied');
  app.dialogs.save('/tmp/chosen');
  await page.evaluate("desktopSend('save')");
  await host.logged('"saved" "/tmp/chosen"');
});

test('closing asks the host, and quitting leaves neither a process nor a lock', async () => {
  await using app = await launchApp({ program });
  await app.host.logged('"ready-to-show"');
  // As the window's own button: the page's question comes first, and the host answers it twice.
  app.page.close({ runBeforeUnload: true });
  expect(await app.host.exited).toBe(0);
  expect(app.host.log().match(/"close" \d/g)).toEqual(['"close" 1', '"close" 2']);
  expect(await lastingProcesses(app.userData)).toEqual([]);
  const preferences = JSON.parse(readFileSync(join(app.userData, 'browser/Default/Preferences'), 'utf8'));
  expect(preferences.credentials_enable_service).toBe(false);
  expect(readdirSync(join(app.userData, 'browser')).filter((name) => name.startsWith('Singleton'))).toEqual(
    [],
  );
});

test('a second launch hands itself to the first and ends; a killed host is no obstacle to the next start', async () => {
  await using app = await launchApp({ program });
  const { userData } = app;
  const second = startHost({
    program,
    args: ['a project.tessary', 'lumvex://link'],
    userData,
    workingFolder: tmpdir(),
    env: { TESSARY_USER_DATA: userData, TESSARY_HEADLESS: '1' },
  });
  expect(await second.exited).toBe(0);
  await app.host.logged(`"second-instance" ["a project.tessary","lumvex://link"] "${tmpdir()}"`);

  app.host.process.kill('SIGKILL');
  await app.host.exited;
  await using next = await launchApp({ program, userData });
  await next.host.logged('"ready-to-show"');
});

test('a page that crashed comes back whole when it is loaded again', async () => {
  await using app = await launchApp({ program });
  await app.host.logged('"ready-to-show"');
  const session = await app.page.createCDPSession();
  session.send('Page.crash').catch(() => {});
  await app.host.logged('"page-gone"');
  await session.send('Page.reload');
  await app.host.logged(/"page-gone".*"load-end"/s);
  await session.send('Runtime.evaluate', { expression: "desktopSend('back')" });
  await app.host.logged('"message" "back"');
});

test.each([
  [{ TESSARY_BROWSER: 'nothing' }, /^The setting TESSARY_BROWSER names "nothing"[^\n]*\n$/],
  [{ TESSARY_USER_DATA: '/dev/null/data' }, /^Tessary can't write to its folder[^\n]*\n$/],
  [{ TESSARY_HEADLESS: undefined, DISPLAY: undefined }, /^There is no screen to open the window on[^\n]*\n$/],
])('a start that can not succeed says why in one line (%o)', async (env, line) => {
  const userData = scratchFolder();
  const common = { TESSARY_USER_DATA: userData, TESSARY_HEADLESS: '1', WAYLAND_DISPLAY: undefined };
  const host = startHost({
    program,
    args: [],
    userData,
    workingFolder: userData,
    env: { ...common, ...env },
  });
  expect(await host.exited).toBe(1);
  expect(host.log()).toMatch(line);
});

test('the local server answers nobody but the window', async () => {
  await using app = await launchApp({ program });
  const port = await app.page.evaluate(() => fetch('/port').then((answer) => answer.text()));
  const ask = (headers: Record<string, string>) =>
    new Promise((resolve, reject) => {
      request({ port: Number(port), host: '127.0.0.1', path: '/', headers }, (response) =>
        resolve(response.resume().statusCode),
      )
        .on('error', reject)
        .end();
    });
  const [cookie] = await app.page.browser().cookies();
  const key = `${cookie?.name}=${cookie?.value}`;
  const host = 'app.tessary.localhost';
  expect(await app.page.evaluate('document.cookie')).toBe('');
  expect(await ask({ host })).toBe(403);
  expect(await ask({ host, cookie: `${cookie?.name}=${'0'.repeat(64)}` })).toBe(403);
  expect(await ask({ host, cookie: `${cookie?.name}=${'é'.repeat(64)}` })).toBe(403);
  expect(await ask({ cookie: key })).toBe(403);
  expect(await ask({ host, cookie: key })).toBe(200);
});

test('hidden pages are captured with true alpha, and load nothing from elsewhere', async () => {
  await using app = await launchApp({ program });
  await app.page.evaluate("desktopSend('capture')");
  await app.host.logged('"captured"');
  const [, picture, outside] = /"captured" "(.*?)" "(.*?)"/.exec(app.host.log()) ?? [];
  const { data, info } = await sharp(Buffer.from(picture!, 'base64'))
    .raw()
    .toBuffer({ resolveWithObject: true });
  const pixel = (x: number, y: number) => [
    ...data.subarray((y * info.width + x) * 4, (y * info.width + x) * 4 + 4),
  ];
  expect([info.width, info.height]).toEqual([40, 30]);
  expect(pixel(0, 0)).toEqual([0, 0, 0, 0]);
  expect(pixel(20, 15)).toEqual([255, 0, 0, 128]);
  expect(outside).toBe('refused');
});

test('the real window stands on a display with its size and title', async () => {
  await using screen = await openScreen();
  await using app = await launchApp({
    program,
    env: { TESSARY_HEADLESS: undefined, DISPLAY: screen.display },
  });
  await app.host.logged('"ready-to-show"');
  // The title comes by a way of its own.
  await expect.poll(screen.windows).toContain('"Shell test"');
  await expect.poll(screen.windows).toMatch(/"Tessary"\).* 1280x820/);

  // Nobody can make it smaller than its page can bear, but it never outgrows its screen.
  await app.page.evaluate("window.widths = []; addEventListener('resize', () => widths.push(outerWidth))");
  const session = await app.page.createCDPSession();
  const { windowId } = await session.send('Browser.getWindowForTarget');
  const shrink = () =>
    session.send('Browser.setWindowBounds', { windowId, bounds: { width: 700, height: 500 } });
  await shrink();
  await app.page.waitForFunction('widths.includes(700) && outerWidth === 1040 && outerHeight === 680');
  await app.page.evaluate("Object.defineProperty(screen, 'availWidth', { value: 960 })");
  await shrink();
  await app.page.waitForFunction('outerWidth === 960 && outerHeight === 680');
});
