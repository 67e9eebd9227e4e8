import { expect, test } from 'vitest';
import type { HiddenPage, LocalServer } from '../../desktop/types.ts';
import type { CustomFont } from './customFonts.ts';
import { createOverlayPages } from './overlayPages.ts';

/** Pages that note what they are asked, from a browser that can be ended. */
function makePages(count: number) {
  const said: string[] = [];
  let browser = 1;
  let opened = 0;
  const createHiddenPage = async () => {
    const own = browser;
    const name = ++opened;
    const answer = async (text: string) => {
      if (own !== browser) throw new Error('the browser has closed');
      said.push(`${name} ${text}`);
    };
    return {
      load: () => answer('load'),
      call: (entry: string, fonts?: CustomFont[]) =>
        answer(fonts ? fonts.map(({ family }) => family).join() : entry),
      close: async () => void said.push(`${name} close`),
    } as unknown as HiddenPage;
  };
  const server = { origin: 'http://app.test', handle() {} } as unknown as LocalServer;
  const desktop = { createHiddenPage, server };
  const pages = createOverlayPages({ desktop, fontsDir: '/fonts', fontCache: '/cache', count });
  const heard = () => said.splice(0);
  return { pages, heard, endBrowser: () => void browser++ };
}

const settle = () => new Promise((resolve) => setImmediate(resolve));

test('exports at the same time take turns', async () => {
  const { pages } = makePages(2);
  const order: string[] = [];
  /** Asks for the next draw when one ends, as each export does. */
  const drawMany = async (name: string) => {
    for (let left = 4; left > 0; left--)
      await pages.use([], async () => {
        order.push(name);
        await settle();
      });
  };
  const long = [drawMany('a'), drawMany('a'), drawMany('a'), drawMany('a')];
  await settle();
  order.length = 0;
  await Promise.all([...long, drawMany('b'), drawMany('b'), drawMany('b'), drawMany('b')]);
  const firstHalf = order.slice(0, order.length / 2);
  expect(firstHalf.filter((name) => name === 'b').length).toBeGreaterThan(firstHalf.length / 3);
});

test('a page forgets the custom fonts of the export before', async () => {
  const { pages, heard } = makePages(1);
  const fonts = (family: string) => [{ family, file: `/cache/${family}.ttf` }];
  const draw = (wanted: CustomFont[]) => pages.use(wanted, async () => {});
  await draw([]);
  await draw(fonts('Lora'));
  expect(heard()).toEqual(['1 load', '1 __overlayReady', '1 Lora']);
  await draw(fonts('Lora'));
  expect(heard()).toEqual([]);
  await draw(fonts('Oswald'));
  expect(heard()).toEqual(['1 load', '1 __overlayReady', '1 Oswald']);
  await draw([]);
  expect(heard()).toEqual(['1 load', '1 __overlayReady']);
});

test('a browser that ended costs a new page, not the export', async () => {
  const { pages, heard, endBrowser } = makePages(1);
  const draw = () => pages.use([], (page) => page.call('draw'));
  await draw();
  endBrowser();
  heard();
  await draw();
  expect(heard()).toEqual(['1 close', '2 load', '2 __overlayReady', '2 draw']);
  const broken = pages.use([], async () => {
    throw new Error('no such layer');
  });
  await expect(broken).rejects.toThrow('no such layer');
  expect(heard().filter((text) => text.endsWith('close'))).toEqual(['2 close', '3 close']);
});
