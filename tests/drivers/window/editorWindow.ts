import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { KeyInput, Page } from 'puppeteer-core';

/** Finds a control by the name that is read out for it. */
export const named = (name: string): string => `::-p-aria([name="${name}"])`;

export const click = async (page: Page, name: string): Promise<void> =>
  (await page.waitForSelector(named(name)))!.click();

export const focus = async (page: Page, name: string): Promise<void> =>
  (await page.waitForSelector(named(name)))!.focus();

/** Presses keys one after another; "Control+z" holds the first while it presses the last. */
export async function pressKeys(page: Page, ...chords: string[]): Promise<void> {
  for (const chord of chords) {
    const keys = chord.split(/\+(?=.)/) as KeyInput[];
    for (const key of keys) await page.keyboard.down(key);
    for (const key of keys.toReversed()) await page.keyboard.up(key);
  }
}

export const texts = (page: Page, selector: string): Promise<(string | null)[]> =>
  page.$$eval(selector, (elements) => elements.map(({ textContent }) => textContent));

export const focusedName = (page: Page): Promise<string | null | undefined> =>
  page.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.textContent);

/** The message that an act brings up. It is caught as it comes: a slow machine would look for it too late. */
export async function messageAfter(page: Page, act: () => Promise<unknown>): Promise<string | null> {
  const caught = await page.evaluateHandle(() => {
    const message = () => document.querySelector('[role=status] > span');
    const before = message();
    const text = new Promise<string | null>((resolve) =>
      new MutationObserver((_, observer) => {
        if (!message() || message() === before) return;
        observer.disconnect();
        resolve(message()!.textContent);
      }).observe(document.body, { childList: true, subtree: true }),
    );
    return { text };
  });
  await act();
  return caught.evaluate(({ text }) => text);
}

/** What would keep somebody from using the screen: the critical and serious findings of axe. */
export async function barriers(page: Page): Promise<string[]> {
  if (!(await page.evaluate(() => 'axe' in window)))
    await page.evaluate(readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8'));
  return page.evaluate(async () => {
    let hasFaded: boolean;
    const onFade = () => {
      hasFaded = true;
    };
    document.addEventListener('transitionrun', onFade);
    const read = async (tries: number): Promise<string[]> => {
      // Before the wait: what begins to fade while the others end is still fading when axe reads.
      hasFaded = false;
      // Half faded in, a text has too little contrast.
      const ending = document
        .getAnimations()
        .filter(({ effect }) => effect?.getTiming().iterations !== Infinity);
      await Promise.allSettled(ending.map(({ finished }) => finished));
      // biome-ignore lint/suspicious/noExplicitAny: axe puts itself into the window.
      const { violations } = await (window as any).axe.run();
      const found: string[] = violations
        .filter(({ impact }: { impact: string }) => impact === 'critical' || impact === 'serious')
        .map(({ id, nodes }: { id: string; nodes: { html: string }[] }) => `${id}: ${nodes[0]?.html}`);
      // A run may end, and its button change, while axe reads. The next frame tells of it.
      await new Promise(requestAnimationFrame);
      return found.length && hasFaded && tries > 1 ? read(tries - 1) : found;
    };
    const found = await read(5);
    document.removeEventListener('transitionrun', onFade);
    return found;
  });
}

/** Controls of the bar and the columns whose text doesn't fit them, or that reach out of what holds them. */
export const overflowing = (page: Page): Promise<(string | null)[]> =>
  page.$$eval(':is(header, aside) :is(button, [role=tablist], fieldset)', (controls) =>
    controls
      .filter((control) => {
        const { width, right } = control.getBoundingClientRect();
        if (width === 0 || getComputedStyle(control).textOverflow === 'ellipsis') return false;
        // A tab's focus ring may lie beside its list.
        const room = control.role === 'tablist' ? 6 : 1;
        const holder = control.closest('aside, header')!.getBoundingClientRect();
        return control.scrollWidth > control.clientWidth + room || right > holder.right;
      })
      .map(({ textContent }) => textContent),
  );
