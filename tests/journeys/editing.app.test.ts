/*
 * Drives the clip editor in a launched app window by mouse and keyboard, then reads the results
 * back from the page: struck words, pieces, zooms, the clock and the Undo button's title. The
 * tests share one window, and each starts from a reload with the same generated clip. Its words
 * are fixed beforehand, so expected indexes and times follow from the sentence table. The gesture
 * table runs from top to bottom, once by mouse and once by keys, and is then undone step by step.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { makeNumberedVideo } from '../drivers/numberedVideo.ts';
import {
  DOCK,
  dragFrom,
  launchHearing,
  openInEdit,
  pointOn,
  TRANSCRIPT,
} from '../drivers/window/editedClip.ts';
import { barriers, click, focus, named, pressKeys, texts } from '../drivers/window/editorWindow.ts';

/**
 * 40 s at 8 frames a second make 320 numbered frames, which fit the ten binary digits that
 * readTrack decodes (up to 1023).
 */
const LENGTH_SEC = 40;
const FPS = 8;
/** A word every half second from each of these times on. */
const SAID: [startSec: number, text: string][] = [
  [0.2, 'Welcome back um to the the weekly show.'],
  [6.5, 'Today we are, today we talk about growing a small business.'],
  [15, 'The first mistake people make is hiring far too early.'],
  [20.4, 'I did it twice and both times it cost me a whole year.'],
  [30, 'Write the job down and do it yourself for a month before you look for somebody better.'],
];
/**
 * Words start half a second apart and last 0.4 s: "um", third in the sentence that starts at 0.2,
 * runs from 1.2 to 1.6.
 */
const WORDS = SAID.flatMap(([startSec, text]) =>
  text.split(' ').map((word, i) => ({ word, start: startSec + i / 2, end: startSec + i / 2 + 0.4 })),
);
/**
 * Finds the first exact match, punctuation included: "are," needs its comma, and "we" gives 9, not
 * the later one at 12. A text that is not there gives -1.
 */
const indexOf = (text: string) => WORDS.findIndex(({ word }) => word === text);
/**
 * Addresses a word by its index, so a selector made from "Write" still finds that word after its
 * text has been corrected.
 */
const word = (text: string) => `[data-word="${indexOf(text)}"]`;
const PIECES = `${DOCK} button[aria-pressed]`;
const ZOOM = '[data-zoom][data-origin=user]';
const CAPTIONS = '[role=group][aria-label=Captions] button';

const folder = mkdtempSync(join(tmpdir(), 'tessary-editing-'));
const path = join(folder, 'talk.mp4');
let editor: Awaited<ReturnType<typeof launchHearing>>;
let page: Page;

beforeAll(async () => {
  // A key frame comes at least every 8 frames, so every second. The tone sounds for the first two
  // of every four seconds, and the track test works out its loud spots by the same rule.
  makeNumberedVideo(path, {
    sec: LENGTH_SEC,
    rate: String(FPS),
    // Large enough for automatic zooms.
    filter: 'scale=1600:900:flags=neighbor,setsar=1',
    options: ['-preset', 'ultrafast', '-g', String(FPS)],
    sound: `aevalsrc='0.8*sin(2*PI*440*t)*lt(mod(t,4),2)':s=16000`,
  });
  editor = await launchHearing(WORDS, 'Hiring too early');
  page = editor.app.page;
});
afterAll(async () => {
  // If the launch failed there is no editor to close, but the folder must still go.
  await editor?.close();
  rmSync(folder, { recursive: true });
});
beforeEach(async () => {
  // The relay and the window size outlive a reload, and some tests change them, so both are set
  // again. The answer marks words 8 to 10, "Today we are,", as a false start.
  editor.relay.behave('pass');
  editor.relay.answer('/api/ai/autoedit', {
    falseStarts: [{ from: indexOf('Today'), to: indexOf('are,') }],
    moments: [],
  });
  await page.setViewport({ width: 1280, height: 820 });
  await page.reload();
  await openInEdit(editor.app, path);
});

const keys = (...chords: string[]) => pressKeys(page, ...chords);
/**
 * Repeats a read every 20 ms until the matcher holds, for values that the page updates some time
 * after the input.
 */
const soon = <T>(read: () => Promise<T>) => expect.poll(read, { interval: 20 });
const count = (selector: string) => page.$$eval(selector, (elements) => elements.length);
const clock = async () => (await texts(page, '[data-clock]'))[0];
/**
 * Cuts off the leading "Undo " and all from " (" on, so "Undo trim (...)" reads "trim". "Nothing
 * to undo yet" matches neither part and stays whole.
 */
const lastStep = () =>
  page.$eval(named('Undo'), (button) => (button as HTMLElement).title.replace(/^Undo | \(.*/g, ''));
const struck = (how: string) => texts(page, `[data-struck=${how}]`);
/**
 * Takes a share of the scrubber's width: 20 s lies at 0.5. This holds only while the timeline is
 * 40 s long, not after a cut or trim.
 */
const atSec = (sec: number) => pointOn(page, '[aria-label="Scrub the timeline"]', sec / LENGTH_SEC);

async function drag(selector: string, dx: number, across = 0.5): Promise<void> {
  // dragFrom leaves the button down, so tests that look at a drag under way call it directly and
  // release later.
  await dragFrom(page, await pointOn(page, selector, across), dx);
  await page.mouse.up();
}

async function autoEdit(): Promise<string | undefined> {
  // As long as no status text matches, the function below gives undefined and the wait goes on.
  await click(page, 'Auto-edit');
  // Without "Undo" where nothing has changed.
  const toast = await page.waitForFunction(
    () =>
      Array.from(document.querySelectorAll('[role=status]'), ({ textContent }) =>
        /^(Removed|Trimmed|Nothing to remove).*?(?=Undo|$)/.exec(textContent),
      ).find(Boolean)?.[0],
  );
  await page.waitForSelector(named('Auto-edit'));
  return toast.jsonValue();
}

/** Everything that the dock and the transcript show of the edits. */
const shownEdits = async () => [
  ...(await page.$$eval(`${PIECES}, [data-cut][title^=Cut], [data-zoom], [data-word]`, (elements) =>
    (elements as HTMLElement[]).map(({ style, title, textContent }) =>
      [style.left, style.width, title, textContent].join(),
    ),
  )),
  // Without their places, which shift a little when the sound has been read.
  ...(await page.$$eval(CAPTIONS, (blocks) => blocks.map(({ title }) => title))),
];

/** Goes to a word from the transcript's beginning. */
async function cursorTo(text: string): Promise<void> {
  // ArrowRight moves by one word, so "first", at index 20, takes 20 presses after Home. A text not
  // in WORDS makes Array(-1) throw, instead of an edit landing on the wrong word.
  await page.focus(TRANSCRIPT);
  await keys('Home', ...Array<string>(indexOf(text)).fill('ArrowRight'));
}

async function pickByKeys(item: string): Promise<void> {
  await keys('ContextMenu');
  await page.waitForSelector('[role=menu]');
  // Disabled items are left out of the count, as the arrow keys are expected to pass over them.
  // The first item needs no arrow, just Enter, and a missing one throws through Array(-1).
  const at = (await texts(page, '[role=menuitem]:not([aria-disabled=true]):not(:disabled)')).indexOf(item);
  await keys(...Array<string>(at).fill('ArrowDown'), 'Enter');
}

/**
 * A step to be run later. The gesture table is built while the module loads, when page is still
 * unset, so its entries must be functions that read page when called.
 */
type Act = () => Promise<unknown>;
/**
 * Waits for each act before the next: a menu item exists only after its right-click, and keys go
 * to whatever was focused before.
 */
const inTurn =
  (...acts: Act[]): Act =>
  async () => {
    for (const act of acts) await act();
  };
const press =
  (...chords: string[]): Act =>
  () =>
    keys(...chords);
const clickOn =
  (selector: string, options?: Parameters<Page['click']>[1]): Act =>
  () =>
    page.click(selector, options);
const focusOn =
  (selector: string): Act =>
  () =>
    page.focus(selector);
/**
 * Matches by contained text, so a label must not also be part of another item's text.
 */
const menuItem =
  (label: string): Act =>
  () =>
    page.click(`[role=menuitem]::-p-text(${label})`);

/**
 * Each row names the undo step that it must produce and gives two ways to the same edit. Rows
 * build on one another: moving or dropping one changes the pieces, cuts and focus that later rows
 * count on.
 */
const GESTURES: { step: string; mouse: Act; keys: Act; check?: Act }[] = [
  {
    step: 'transcript change',
    // The drag selects three words, and the right-click on the middle one opens the menu for the
    // whole selection.
    async mouse() {
      const [from, to] = [await pointOn(page, word('first')), await pointOn(page, word('people'))];
      await dragFrom(page, from, to.x - from.x, to.y - from.y);
      await page.mouse.up();
      await page.click(word('mistake'), { button: 'right' });
      await menuItem('Delete video')();
    },
    keys: inTurn(() => cursorTo('first'), press('Shift+ArrowRight', 'Shift+ArrowRight', 'Delete')),
    // Neighbouring words make one cut, not three. They last from 15.5 to 16.9, so roughly 38.6 s
    // remain, shown as 0:39.
    async check() {
      expect([await struck('cut'), await count('[data-cut][title^=Cut]')]).toEqual([
        ['first', 'mistake', 'people'],
        1,
      ]);
      expect(await clock()).toMatch(/\/ 0:39$/);
    },
  },
  {
    step: 'word cut in the transcript',
    mouse: inTurn(clickOn(word('weekly'), { button: 'right' }), menuItem('Delete text only')),
    keys: inTurn(() => cursorTo('weekly'), press('Shift+Delete')),
    // Deleting only the text keeps the video: the single cut is still the one from the row above.
    async check() {
      expect([await struck('hidden'), await count('[data-cut][title^=Cut]')]).toEqual([['weekly'], 1]);
      expect(await count(`${CAPTIONS}[title*=weekly]`)).toBe(0);
    },
  },
  {
    step: 'word restore in the transcript',
    mouse: clickOn(word('first'), { count: 2 }),
    keys: inTurn(() => cursorTo('first'), press('Enter')),
    check: async () => expect(await struck('cut')).toEqual(['mistake', 'people']),
  },
  {
    step: 'word correction in the transcript',
    mouse: inTurn(clickOn(word('growing'), { count: 2 }), () => page.keyboard.type('scaling\n')),
    keys: inTurn(
      () => cursorTo('growing'),
      press('F2'),
      () => page.keyboard.type('scaling\n'),
    ),
    check: () => soon(() => page.$eval('main', (stage) => stage.textContent)).toContain('scaling'),
  },
  {
    step: 'word correction in the transcript',
    mouse: inTurn(
      clickOn(`${CAPTIONS}[title^=Write]`),
      () => page.waitForSelector('input:focus'),
      () => page.keyboard.type('Jot\n'),
    ),
    keys: inTurn(
      focusOn(`${CAPTIONS}[title^=Write]`),
      press('Enter'),
      () => page.waitForSelector('input:focus'),
      () => page.keyboard.type('Jot\n'),
    ),
    // The correction is typed into the dock's caption but read from the transcript, as both must
    // show the same word.
    check: async () => expect(await texts(page, word('Write'))).toEqual(['Jot']),
  },
  {
    step: 'transcript change',
    mouse: clickOn(`[data-cue="${indexOf('Write')}"]`, { count: 2 }),
    keys: inTurn(
      () => cursorTo('Write'),
      () => pickByKeys('Remove the 3.2s silence before this'),
    ),
    // The cue is the silence from "year.", which ends at 26.8, to "Write" at 30, hence the 3.2 s
    // in the menu.
    check: async () => expect(await count('[data-cue][data-cut]')).toBe(1),
  },
  {
    step: 'cut point move',
    mouse: () => drag('[aria-label^="Cut end"]', 6),
    keys: inTurn(focusOn('[aria-label^="Cut end"]'), press('Shift+ArrowRight')),
    check: async () => expect(await count('[aria-label$="set by hand"]')).toBe(1),
  },
  {
    step: 'split on the timeline',
    mouse: inTurn(clickOn(word('about')), clickOn(named('Split'), { count: 2 })),
    keys: inTurn(() => cursorTo('about'), press('s')),
  },
  {
    step: 'split on the timeline',
    mouse: inTurn(clickOn(named('Piece 2'), { button: 'right' }), menuItem('Split here')),
    keys: inTurn(
      () => cursorTo('both'),
      focusOn(named('Piece 2')),
      () => pickByKeys('Split here'),
    ),
    // The row before double-clicks Split, so if its second click had split again, there would be a
    // fourth piece here.
    check: async () => expect(await count(PIECES)).toBe(3),
  },
  {
    step: 'trim',
    mouse: inTurn(clickOn(named('Piece 1')), () => drag(named('Trim end'), -34)),
    keys: inTurn(focusOn(named('Piece 1')), press('Enter', 'Tab', 'Tab', 'Shift+ArrowLeft')),
    // Piece 1 ends where "about" starts, at 9.5, so pulling its end back strikes the words just
    // before, "we" and "talk". By keys, two Tabs from the piece reach the handle.
    check: async () => expect(await struck('cut')).toEqual(['we', 'talk', 'mistake', 'people']),
  },
  {
    step: 'transcript change',
    mouse: clickOn(`[data-word="${indexOf('talk') - 1}"]`),
    keys: inTurn(() => cursorTo('talk'), press('ArrowLeft', 'Enter')),
    // The "we" meant here is index 12, found as the word before "talk", because indexOf('we')
    // gives the earlier one at 9.
    check: async () => expect(await struck('cut')).toEqual(['talk', 'mistake', 'people']),
  },
  {
    step: 'piece move on the timeline',
    mouse: () => drag(named('Piece 1'), 330),
    keys: inTurn(focusOn(named('Piece 1')), press('Alt+ArrowRight')),
    // The former second piece begins with "about", so its caption coming first shows that the two
    // changed places.
    check: async () => expect((await texts(page, CAPTIONS))[0]).toMatch(/^about/),
  },
  {
    step: 'removed piece from the timeline',
    mouse: inTurn(clickOn(named('Piece 2'), { button: 'right' }), menuItem('Take this piece out')),
    // The moved piece has kept the focus.
    keys: press('Delete'),
    // After the move, the second place holds the piece with the opening words, so "Welcome" goes
    // with it.
    check: async () =>
      expect([await count(PIECES), await count(`${CAPTIONS}[title^=Welcome]`)]).toEqual([2, 0]),
  },
  // The zoom lane comes with the first automatic edit.
  { step: 'auto-edit', mouse: autoEdit, keys: inTurn(focusOn(named('Auto-edit')), press('Enter')) },
  {
    step: 'new zoom',
    mouse: inTurn(clickOn(word('about')), clickOn(named('Add zoom at the playhead'))),
    keys: inTurn(() => cursorTo('about'), focusOn(named('Add zoom at the playhead')), press('Enter')),
  },
  {
    step: 'zoom resize',
    // At 98% of its width the zoom is caught by its right edge and resized. The next row catches
    // it at 80%, inside, and moves it.
    mouse: () => drag(ZOOM, -30, 0.98),
    keys: inTurn(focusOn(ZOOM), press('Tab', 'Tab', 'ArrowLeft')),
  },
  {
    step: 'zoom move',
    mouse: () => drag(ZOOM, 12, 0.8),
    keys: inTurn(focusOn(ZOOM), press('Alt+ArrowRight')),
  },
  {
    step: 'zoom style change',
    mouse: inTurn(async () => {
      const { x, y } = await pointOn(page, ZOOM, 0.8);
      await page.mouse.click(x, y, { button: 'right' });
    }, menuItem('Strong')),
    // Nothing is focused here first: the zoom must have kept the focus from the row before, and
    // the last row counts on the same.
    keys: () => pickByKeys('Strong'),
    check: async () => expect(await count(`${ZOOM}[title="1.3× Snap"]`)).toBe(1),
  },
  { step: 'removed zoom', mouse: press('Delete'), keys: press('Backspace') },
];

test.each(['mouse', 'keys'] as const)(
  'by %s, each gesture is one undo step, and undoing all leads back',
  async (way) => {
    // Entry i is what the page showed before gesture i, so it is also what undoing that gesture
    // must bring back.
    const states = [];
    for (const [i, gesture] of GESTURES.entries()) {
      const before = await shownEdits();
      states.push(before);
      await gesture[way]();
      // The page may draw after the input call has returned. Only once something has changed does
      // the Undo title surely belong to this gesture.
      await expect.poll(shownEdits, { message: `${i}: ${gesture.step}` }).not.toEqual(before);
      expect(await lastStep(), `gesture ${i}`).toBe(gesture.step);
      await gesture.check?.();
    }
    // One Control+z for each gesture, newest first. A gesture that had recorded two steps would
    // miss its state here.
    for (const state of states.toReversed()) {
      await keys('Control+z');
      expect(await shownEdits()).toEqual(state);
    }
    expect(await lastStep()).toBe('Nothing to undo yet');
  },
);

test('Folder edits its words in the same dock, which is just as high as its rows', async () => {
  await page.reload();
  await openInEdit(editor.app, folder, 'Drop a folder');
  await cursorTo('mistake');
  await keys('Shift+ArrowRight', 'Delete');
  expect([await struck('cut'), await count('[data-cut][title^=Cut]')]).toEqual([['mistake', 'people'], 1]);
  // The first number is what overflows the scroller, 0 when all rows fit; the second is the dock's
  // height in pixels.
  const heights = await page.$eval('[role=group][aria-label=Video]', (track) => {
    const scroller = track.parentElement!.parentElement!;
    return [scroller.scrollHeight - scroller.clientHeight, track.closest('section')!.offsetHeight];
  });
  expect(heights).toEqual([0, 174]);
  await keys('Control+z');
  expect(await struck('cut')).toEqual([]);
});

test('a trim shows a draft, snaps, creeps on at the dock’s side, and Escape drops it', async () => {
  const trimmedTo = () => page.$eval(named('Trim end'), (handle) => Number(handle.ariaValueNow));
  const playhead = await atSec(20);
  await page.mouse.click(playhead.x, playhead.y);
  // Negative: the way from the clip's end back to the playhead. The drags below stop 7 px to the
  // right of it, so an exact 20 can only come from snapping.
  const pxToPlayhead = playhead.x - (await atSec(LENGTH_SEC)).x;

  await dragFrom(page, await pointOn(page, named('Trim end')), pxToPlayhead + 7);
  await soon(clock).toBe('0:20 / 0:20');
  expect([await trimmedTo(), await lastStep()]).toEqual([20, 'Nothing to undo yet']);
  // Escape comes while the button is still down, and the release after it must not commit the
  // trim.
  await keys('Escape');
  await page.mouse.up();
  expect([await trimmedTo(), await clock(), await lastStep()]).toEqual([
    40,
    '0:20 / 0:40',
    'Nothing to undo yet',
  ]);

  await drag(named('Trim end'), pxToPlayhead + 7);
  expect(await trimmedTo()).toBe(20);
  // The track now fills the dock: what was trimmed away lies beyond its side.
  await dragFrom(page, await pointOn(page, named('Trim end')), 28);
  // Four more seconds are a fifth of the 20 s track, far more than the 28 px dragged, so the end
  // must go on moving while the pointer rests.
  await soon(trimmedTo).toBeGreaterThan(24);
  await page.mouse.up();
  await click(page, 'Whole clip');
  expect(await trimmedTo()).toBe(40);
});

test('the wheel zooms about the pointer; Space held pans, Space tapped plays', async () => {
  const { x, y } = await atSec(30);
  // Reading by a click also moves the playhead, so the clock has to be checked before this is
  // called, as after the pan below.
  const secondUnderPointer = async () => {
    await page.mouse.click(x, y);
    return (await clock())!.slice(0, 4);
  };
  await page.mouse.move(x, y);
  await page.keyboard.down('Control');
  for (let i = 0; i < 4; i++) await page.mouse.wheel({ deltaY: -100 });
  await page.keyboard.up('Control');
  await soon(() =>
    page.$eval('[data-zoomed]', (thumb) => Number.parseInt((thumb as HTMLElement).style.width, 10)),
  ).toBe(30);
  expect(await secondUnderPointer()).toBe('0:30');

  // With Space down the drag moves the view and leaves the playhead at 0:30, and the release must
  // not start playback. Dragging right brings earlier seconds under the pointer.
  await page.keyboard.down('Space');
  await dragFrom(page, await pointOn(page, '[data-filmstrip]', 0.3), 410);
  await page.mouse.up();
  await page.keyboard.up('Space');
  expect([await clock(), await count('[aria-label=Play]')]).toEqual(['0:30 / 0:40', 1]);
  expect(await secondUnderPointer()).toBe('0:25');

  // In one go: on a busy machine a real tap might last too long to count as one.
  await page.evaluate(() => {
    for (const type of ['keydown', 'keyup'])
      document.activeElement!.dispatchEvent(
        new KeyboardEvent(type, { key: ' ', bubbles: true, cancelable: true }),
      );
  });
  await page.waitForSelector('[aria-label=Pause]');
  // React gives both new handlers with each drawing.
  await page.$$eval(`${DOCK}, ${TRANSCRIPT}`, (elements) => {
    // React DOM keeps an element's latest props on its node under a key with this prefix, so
    // another object there means another drawing.
    const propsOf = (element: Element) =>
      Object.entries(element).find(([key]) => key.startsWith('__reactProps'))![1];
    const before = elements.map(propsOf);
    // Kept on window, since the later evaluate call cannot reach this closure.
    Object.assign(window, {
      drawnAgain: () => elements.filter((element, i) => propsOf(element) !== before[i]).length,
    });
  });
  const lit = await texts(page, '[data-active]');
  // Waits until playback has lit another word; the highlight must get there without a new drawing
  // of the dock or the transcript.
  await soon(() => texts(page, '[data-active]')).not.toEqual(lit);
  expect(await page.evaluate('drawnAgain()')).toBe(0);
});

/** At each tenth of the track: the frame that the filmstrip shows, and whether the waveform has bars there. */
const readTrack = () =>
  page.evaluate(() => {
    const [film, wave] = ['filmstrip', 'waveform'].map(
      (name) => document.querySelector<HTMLCanvasElement>(`[data-${name}]`)!,
    );
    const { width, height } = film!;
    const pixels = (canvas: HTMLCanvasElement, x: number, y: number, count: number) =>
      canvas.getContext('2d')!.getImageData(x, y, count, 1).data;
    return {
      size: [width, height],
      spots: Array.from({ length: 10 }, (_, i) => {
        const x = Math.round(((i + 0.3) / 10) * width);
        // Ten bands hold the frame number in binary, lowest bit on top: bright bands 1 and 3 give
        // 2 + 8 = 10. Each is read at its middle.
        const bits = Array.from({ length: 10 }, (_, bit) =>
          pixels(film!, x, ((bit + 0.5) / 10) * height, 1)[0]! > 125 ? 2 ** bit : 0,
        );
        return {
          frame: bits.reduce((sum, bit) => sum + bit),
          loud: pixels(wave!, x, height - 3, 4).some((value) => value > 0),
        };
      }),
    };
  });

test.each([1, 2])(
  'the track shows the pictures and the sound of what plays, at pixel ratio %i',
  async (ratio) => {
    await page.setViewport({ width: 1108, height: 680, deviceScaleFactor: ratio });
    // Takes out the first eight seconds: the timeline's second 0 is the source's second 8.
    await keys('Shift+ArrowRight', 'ArrowRight', 'ArrowRight', 'ArrowRight', 's');
    await page.click(named('Piece 1'));
    await keys('Delete');
    const check = async (fromSec: number, spanSec: number, tileSec: number) => {
      const secs = Array.from({ length: 10 }, (_, i) => fromSec + ((i + 0.3) / 10) * spanSec);
      // For the first check, spot 0 is second 8.96. Its 2 s tile starts at 8, so frame 64 is due,
      // and 8.96 % 4 is below 2, so it is loud.
      await soon(readTrack).toEqual({
        size: [1000 * ratio, 34 * ratio],
        spots: secs.map((sec) => ({ frame: Math.floor(sec / tileSec) * tileSec * FPS, loud: sec % 4 < 2 })),
      });
    };
    // A tile is 60 px wide: every second tile of the middle tier fits, then each of the fine one.
    await check(8, 32, 2);
    await keys(...Array<string>(12).fill('+'));
    // The view now spans the source's seconds 23 to 25. Spot 0, at 23.06, is frame 184 and silent;
    // from 24 on the tone is back.
    await check(23, 2, 0.25);

    // The two undos take back the deletion and the split, so each tenth of the track covers 4 of
    // the full 40 seconds.
    await keys('0', 'Control+z', 'Control+z');
    // The coarse tier shows the last key frame before the middle of its four seconds.
    await soon(async () => (await readTrack()).spots.map(({ frame }) => frame / FPS)).toEqual([
      1, 5, 9, 13, 17, 21, 25, 29, 33, 37,
    ]);
  },
);

test('Auto-edit cuts and zooms in one step, keeps to what the user took back, and works without the service', async () => {
  expect(await autoEdit()).toMatch(/^Removed \d stutters and pauses \(−\d+ s\) · \d zooms?$/);
  // "um" and the doubled "the" are found without the service; the three words from "Today" on come
  // from the relay's answer.
  expect(await struck('cut')).toEqual(['um', 'the', 'Today', 'we', 'are']);
  expect(await count('[data-cue][data-cut]')).toBeGreaterThan(1);
  const zooms = await count('[data-origin=auto]');
  for (const scheme of ['dark', 'light']) {
    await page.emulateMediaFeatures([{ name: 'prefers-color-scheme', value: scheme }]);
    expect(await barriers(page)).toEqual([]);
  }

  // Takes back one zoom and the cut of "um" by hand. The second run must leave both alone and keep
  // the other cuts.
  await focus(page, 'Zoom 1.2× Snap');
  await keys('Delete');
  await page.click(word('um'));
  await autoEdit();
  expect(await struck('cut')).toEqual(['the', 'Today', 'we', 'are']);
  expect(await count('[data-origin=auto]')).toBeLessThan(zooms);

  const isInSight = (name: string) =>
    page.$eval(`${DOCK} [aria-label=${name}]`, (row) => {
      // Asks what is painted at the row's left edge, halfway down. A covered row fails, and so
      // does one outside the window, where elementFromPoint gives null.
      const { x, y, height } = row.getBoundingClientRect();
      return row.contains(document.elementFromPoint(x + 1, y + height / 2));
    });
  expect(await isInSight('Title')).toBe(true);
  await page.focus('[aria-label="Resize the timeline"]');
  await keys('Shift+ArrowDown');
  await soon(() => isInSight('Title')).toBe(false);
  await page.click('[data-overlay=title]');
  await soon(() => isInSight('Title')).toBe(true);
  // The track stays in sight, and would cover it.
  await page.focus('[data-zoom]');
  await soon(() => isInSight('Zoom')).toBe(true);

  await page.reload();
  await openInEdit(editor.app, path);
  editor.relay.behave('down');
  const { x, y } = await atSec(33.5);
  await page.mouse.click(x, y);
  const pictureSec = () =>
    page.$eval('[data-stage] video', (video) => (video as HTMLVideoElement).currentTime);
  await soon(pictureSec).toBeCloseTo(33.5, 1);
  expect(await autoEdit()).toMatch(/^Removed .* · Couldn't check for false starts$/);
  expect(await struck('cut')).toEqual(['um', 'the']);
  // Cuts before the playhead shorten the timeline, so the clock leaves 0:33 while the video stays
  // at the same source second.
  expect(await clock()).not.toMatch(/^0:33/);
  expect(await pictureSec()).toBeCloseTo(33.5, 1);
  await keys('Control+z');
  expect([await struck('cut'), await count('[data-zoom]'), await clock()]).toEqual([[], 0, '0:33 / 0:40']);
});
