/*
 * Tries out interface parts in a bare browser page, without the app around them. The fixture page
 * is bundled in memory and put into an empty tab, and the tests then use real mouse and keyboard
 * input and read the resulting text, focus and values. The page is loaded once and shared, so each
 * test meets it as the previous one left it.
 */
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import puppeteer, { type Browser, type KeyInput, type Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findBrowser } from '../../desktop/browser/findBrowser.ts';

let browser: Browser;
let page: Page;

beforeAll(async () => {
  // Nothing is written to disk, but esbuild still needs an output path to split styles from
  // script. Fonts are inlined because the page has no address to load them from.
  const bundle = build({
    entryPoints: [fileURLToPath(new URL('../fixtures/kitPage.tsx', import.meta.url))],
    outdir: '/',
    bundle: true,
    write: false,
    jsx: 'automatic',
    loader: { '.woff2': 'dataurl' },
  });
  // Chromium refuses to start as root with its sandbox on. Windows has no `getuid`, and the
  // optional call then leaves the arguments empty.
  browser = await puppeteer.launch({
    executablePath: findBrowser(),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  });
  page = await browser.newPage();
  const [script, style] = (await bundle).outputFiles;
  // The style goes in before the script, so the parts are never drawn without it.
  await page.addStyleTag({ content: style!.text });
  await page.addScriptTag({ content: script!.text });
  await page.waitForSelector('main');
});
afterAll(() => browser.close());

const textOf = (selector: string) => page.$eval(selector, (element) => element.textContent);
const press = (text: string) => page.locator(`button::-p-text(${text})`).click();

test('a slider follows the pointer past its ends, and keeps its own keys from the editor', async () => {
  const value = () => page.$eval('[role=slider]', (slider) => Number(slider.ariaValueNow));
  const { x, y, width } = (await (await page.$('[role=slider]'))!.boundingBox())!;
  // A quarter of the way along a range from 0 to 2 gives 0.5.
  await page.mouse.move(x + width / 4, y + 5);
  await page.mouse.down();
  expect(await value()).toBe(0.5);
  // Far beyond the right end, the value has to stop at 2. The move back to the left after the
  // release must change nothing, which shows that the drag is over.
  await page.mouse.move(790, 400);
  await page.mouse.up();
  await page.mouse.move(x, y + 5);
  expect(await value()).toBe(2);

  // The handle keeps the array alive in the page, so keys pressed later are still collected and
  // can be read at the end.
  const seen = await page.evaluateHandle(() => {
    const keys: string[] = [];
    window.addEventListener('keydown', ({ key }) => keys.push(key));
    return keys;
  });
  const after = async (key: KeyInput) => page.keyboard.press(key).then(value);
  // Starting from 2, ArrowRight stays at the upper end, Home goes to 0 and ArrowUp adds one step
  // of 0.1.
  expect([await after('ArrowRight'), await after('Home'), await after('ArrowUp')]).toEqual([2, 0, 0.1]);
  await page.keyboard.down('Shift');
  // Shift makes the step four times as large: 0.1 + 0.4 = 0.5, and from the end 2 - 0.4 = 1.6.
  expect([await after('ArrowRight'), await after('End'), await after('ArrowLeft')]).toEqual([0.5, 2, 1.6]);
  await page.keyboard.up('Shift');
  // The slider handled the arrows, Home and End, so they must not reach the window; Shift alone
  // does nothing to it and passes through.
  expect(await seen.jsonValue()).toEqual(['Shift']);
});

test('a question holds the focus until it is answered, by a button, Escape or a press outside', async () => {
  const answerOf = async (act: () => Promise<unknown>) => {
    await press('Ask');
    await page.waitForSelector('[role=alertdialog]');
    await act();
    await page.waitForSelector('output:not(:empty)');
    return textOf('output');
  };
  expect(await answerOf(() => page.keyboard.press('Escape'))).toBe('cancel');
  expect(await answerOf(() => page.mouse.click(5, 5))).toBe('cancel');
  expect(await answerOf(() => press('Discard'))).toBe('alt');
  // A click on the heading takes the focus off the buttons. Shift+Tab must then stay inside the
  // question and land on the confirming button, which Enter presses.
  const backwardsFromItsText = async () => {
    await page.click('[role=alertdialog] h2');
    await page.keyboard.down('Shift');
    await page.keyboard.press('Tab');
    await page.keyboard.up('Shift');
    await page.keyboard.press('Enter');
  };
  expect(await answerOf(backwardsFromItsText)).toBe('confirm');
  // Once answered, the question gives the focus back to the button that opened it.
  expect(await textOf(':focus')).toBe('Ask');
});

test('the button of a toast runs its action and takes the toast away', async () => {
  await press('Tell');
  await press('Undo');
  expect([await textOf('output'), await page.$('[role=status]')]).toEqual(['undone', null]);
});

test('a running job tells how long it takes; a failed one where, why, and the details for support', async () => {
  await page.waitForSelector('::-p-text(min left)');
  // The text has no gaps because `textContent` joins neighbouring elements. The last digit of the
  // minutes is left open, as time passes while the test runs.
  expect(await textOf('section')).toMatch(
    /about 18\d min leftReading the recording1:05Listening to what's saidFinding/,
  );
  // The switch makes the job fail. The failed step moves to the front, and the second step now
  // shows a time that depends on how long the test took.
  await page.click('[role=switch]');
  expect(await textOf('section')).toMatch(/^Finding clipsReading.*said\d+:\d\dFinding/);
  expect(await textOf('[role=alert] p')).toBe('It stopped. 3 tokens are back.');

  // A page without an address has no clipboard.
  const copied = await page.evaluateHandle(() => {
    const texts: string[] = [];
    Object.assign(navigator, { clipboard: { writeText: async (text: string) => texts.push(text) } });
    return texts;
  });
  await press('Copy details for support');
  expect(await copied.jsonValue()).toEqual(['Error: It stopped. (LMX-ENGINE-3002)']);
});
