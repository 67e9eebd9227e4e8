/*
 * Drives the street editor in a real window with mouse and keys, then reads the result back from
 * the page and from the store. Setup drops two ten-second interviews, and the tests then run on
 * that one window and store in order, each starting from what the one before it left. Several
 * tests end by undoing exactly the edits they made, so the number of undos must change along with
 * the edits. Positions are given in master seconds, counted along the whole cut, while marks and
 * pieces read back in seconds of their own interview.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { useStreet } from '../../renderer/store/street/useStreet.ts';
import type { useStreetInterview } from '../../renderer/store/street/useStreetInterview.ts';
import { dragBy } from '../drivers/window/clipsWindow.ts';
import { click, messageAfter, named, overflowing, pressKeys, texts } from '../drivers/window/editorWindow.ts';
import { type ExportWindow, openExportWindow } from '../drivers/window/exportWindow.ts';
import { storeWith } from '../drivers/window/storeWith.ts';
import { CUT_ROW, enterStreet, FRAME_LANE, pointOn, SPEAKER_LANE } from '../drivers/window/streetWindow.ts';
import { streetInterview } from '../fixtures/streetInterview.ts';

const PIN = `${FRAME_LANE} [title^="Drag to move this pin"]`;
const SLOW = { timeout: 600_000 };
/**
 * Limit for one polled check, kept below the limit of a whole test so that a stuck value fails
 * with its own message.
 */
const WAIT = 240_000;

let desk: ExportWindow;
let street: Awaited<ReturnType<typeof storeWith<typeof useStreet>>>;
/**
 * A function and not a constant, because desk is first assigned in beforeAll.
 */
const page = () => desk.app().page;
const soon = <T>(read: () => T | Promise<T>) => expect.poll(read, { timeout: WAIT });
/**
 * The duration is read afresh on each call, since trimming or removing a piece changes which pixel
 * a second falls on.
 */
const at = async (row: string, masterSec: number) =>
  pointOn(page(), row, masterSec, await street.evaluate((store) => store.getState().durationSec()));
const tips = (row: string) => page().$$eval(`${row} button`, (cells) => cells.map(({ title }) => title));
/**
 * Length of the undo past, used to prove that a gesture made one step or none.
 */
const steps = () => street.evaluate((store) => store.getState().history.past.length);
const seek = (masterSec: number) => street.evaluate((store, t) => store.getState().setPlayhead(t), masterSec);
const tenths = (sec: number) => Math.round(sec * 10) / 10;

/**
 * Writes each piece as the first letter of its file name and its source range, so Market.mp4 from
 * 1 to 9 gives "M 1-9". The two files therefore need different first letters.
 */
const cut = async () =>
  (await street.evaluate((store) => store.getState().pieces())).map(
    ({ path, start, end }) => `${path.split('/').at(-1)![0]} ${tenths(start)}-${tenths(end)}`,
  );
/**
 * Reads the first interview alone, so turns marked in the second one do not show up here.
 */
const marks = async () =>
  (await street.evaluate((store) => store.getState().sources[0]!.speakers.forced)).map(
    ({ start, end }) => `${tenths(start)}-${tenths(end)}`,
  );

async function clickAt(row: string, masterSec: number, button: 'left' | 'right' = 'left'): Promise<void> {
  const { x, y } = await at(row, masterSec);
  await page().mouse.click(x, y, { button });
}

async function fromMenu(row: string, masterSec: number, item: string): Promise<void> {
  await clickAt(row, masterSec, 'right');
  await (await page().waitForSelector(`[role=menu] ::-p-text("${item}")`))!.click();
}

/**
 * Both points are worked out before the button goes down, so a row that changes during the drag
 * does not move the target. whileHeld runs between the last move and the release, where a preview
 * can be told from a finished edit.
 */
async function drag(row: string, fromSec: number, toSec: number, whileHeld?: () => Promise<void>) {
  const [from, to] = [await at(row, fromSec), await at(row, toSec)];
  await page().mouse.move(from.x, from.y);
  await page().mouse.down();
  await page().mouse.move(to.x, to.y, { steps: 5 });
  await whileHeld?.();
  await page().mouse.up();
}

const pickWho = async (name: string) =>
  (await page().waitForSelector(`[aria-label="Who is talking?"] ::-p-text("${name}")`))!.click();

/**
 * Soft checks record a failure and let the journey go on, so one bad view does not hide the steps
 * after it.
 */
async function inspect(name: string): Promise<void> {
  expect.soft(await desk.inspect(`street-${name}`)).toEqual([]);
  expect.soft(await overflowing(page())).toEqual([]);
}

beforeAll(async () => {
  desk = await openExportWindow();
  await page().setViewport({ width: 1920, height: 1080 });
  await enterStreet(page());
  // Small faces leave room to go closer.
  const order = { width: 960, height: 540, fps: 30, size: 0.28 };
  const files = [
    await streetInterview(desk.at('Market.mp4'), {
      ...order,
      lights: ['red', 'green'],
      lines: ['I would buy a small house by the sea.', 'I would never look at a clock again.'],
    }),
    await streetInterview(desk.at('Station.mp4'), {
      ...order,
      lights: ['blue', 'cyan'],
      lines: ['I would give half of it to my mother.', 'I would travel around the world.'],
    }),
  ];
  await desk.app().drop('[data-area=centre] ::-p-text(Drop your interviews)', ...files);
  street = await storeWith<typeof useStreet>(page(), 'dropSources');
  await page().waitForSelector('dialog');
  const setup = await storeWith<typeof useStreetInterview>(page(), 'selectStageEl');
  await setup.evaluate((store) => {
    const { setOptions, confirm } = store.getState();
    setOptions({ questionTitle: 'We asked the town', questionText: 'What would you do with a million?' });
    confirm();
  });
  // A second button in the frame lane shows that the cut is laid out. The people counts below are
  // awaited too, so that no test starts before both interviews have been looked through.
  await page().waitForSelector(`${FRAME_LANE} button:nth-of-type(2)`, { timeout: SLOW.timeout });
  await page().click('[role=tab]::-p-text(Interviews)');
  for (const nth of [1, 2])
    await page().waitForSelector(`[aria-label=Interviews] li:nth-child(${nth})::-p-text(2 people found)`);
  await page().click('[role=tab]::-p-text(Transcript)');
}, SLOW.timeout);
// desk is still undefined if opening the window failed, hence the optional call.
afterAll(() => desk?.[Symbol.asyncDispose]());

test('turns are marked by keys, by the lane’s menu and by a drag, each in one step', SLOW, async () => {
  await pressKeys(page(), '1');
  await seek(4);
  // The new mark ends the first turn at 4 and runs on to the end of the interview, giving 0-4 and
  // 4-10.
  await pressKeys(page(), '2');
  await soon(marks).toEqual(['0-4', '4-10']);

  const before = await steps();
  // While the button is held the marks already follow the pointer, but the undo past must not grow
  // until the release.
  await drag(SPEAKER_LANE, 4, 3, async () => {
    await soon(marks).toEqual(['0-3', '3-10']);
    expect(await steps()).toBe(before);
  });
  await soon(() => steps()).toBe(before + 1);
  await pressKeys(page(), 'Control+z');
  await soon(marks).toEqual(['0-4', '4-10']);

  await fromMenu(SPEAKER_LANE, 7, 'End turn here');
  await soon(marks).toEqual(['0-4', '4-7']);
  // Master second 11 is second 1 of the second interview, as the first one fills 0 to 10.
  await fromMenu(SPEAKER_LANE, 11, 'Who starts talking here');
  expect(await messageAfter(page(), () => pickWho('New person'))).toMatch(/^Framing unchanged/);
  const byHand = (...numbers: number[]) => numbers.map((n) => `Person ${n} — marked by hand`);
  await soon(() => tips(SPEAKER_LANE)).toEqual(byHand(1, 2, 3));
  // One undo has to take back both the mark and the person made for it, so the count of people
  // returns to 2.
  await pressKeys(page(), 'Control+z');
  await soon(() => tips(SPEAKER_LANE)).toEqual(byHand(1, 2));
  expect(await street.evaluate((store) => store.getState().people.length)).toBe(2);
  // This mark is left in place on purpose: it starts at second 1 of the second interview, and the
  // test that names a voice relies on the words before it.
  await seek(11);
  await pressKeys(page(), '1');
});

test('keys go from turn to turn, end and resume one, and trim the piece', SLOW, async () => {
  const playhead = async () => tenths(await street.evaluate((store) => store.getState().playhead));
  await seek(5);
  await pressKeys(page(), '[');
  await soon(playhead).toBe(4);
  await pressKeys(page(), ']');
  await soon(playhead).toBe(7);
  // The playhead stands at 7, where the turn 4-7 ends. The end does not belong to the turn, so
  // there is nothing to stop.
  expect(await messageAfter(page(), () => pressKeys(page(), 'o'))).toBe('Nobody is talking here');
  await pressKeys(page(), 'i');
  await soon(marks).toEqual(['0-4', '4-7', '7-10']);
  await seek(9);
  // The first key ends the resumed turn at 9 and the second trims the piece to the same spot.
  // Trimming the start at 1 then leaves source 1-9, and the playhead lands on master 0.
  await pressKeys(page(), 'o', 'Shift+}');
  await seek(1);
  await pressKeys(page(), 'Shift+{');
  await soon(cut).toEqual(['M 1-9', 'S 0-10']);
  expect([await marks(), await playhead()]).toEqual([['0-4', '4-7', '7-9'], 0]);

  await page().focus(`${CUT_ROW} button`);
  await pressKeys(page(), 'Alt+ArrowRight');
  await soon(cut).toEqual(['S 0-10', 'M 1-9']);
  await pressKeys(page(), 'Alt+ArrowLeft');
  await soon(cut).toEqual(['M 1-9', 'S 0-10']);
  // Six undos for six edits: resume, end, two trims and two moves. Seeking and jumping between
  // turns add no step.
  await pressKeys(page(), ...Array<string>(6).fill('Control+z'));
  await soon(marks).toEqual(['0-4', '4-7']);
  expect(await cut()).toEqual(['M 0-10', 'S 0-10']);
});

test(
  'the frame lane goes wide and closer, moves a change of shot, and moves and deletes a pin',
  SLOW,
  async () => {
    const first = async () => (await tips(FRAME_LANE))[0];
    await soon(first).toBe('Person 1 — closer');
    await fromMenu(FRAME_LANE, 2, 'Whole shot here');
    await soon(first).toBe("Person 1 — the camera's own framing");
    await fromMenu(FRAME_LANE, 2, 'Closer here');
    await soon(first).toBe('Person 1 — closer');

    await fromMenu(FRAME_LANE, 2, 'Edit frame');
    await page().waitForSelector(`${FRAME_LANE} [title="Drag to move this shot change"]`);
    // The distance between seconds 0 and 1 is the scale in pixels per second, which turns button
    // widths and pin offsets back into time.
    const [{ x: start }, { x: second }] = [await at(FRAME_LANE, 0), await at(FRAME_LANE, 1)];
    const firstSec = async () =>
      tenths(
        (await page().$eval(`${FRAME_LANE} button`, ({ offsetWidth }) => offsetWidth)) / (second - start),
      );
    await drag(FRAME_LANE, 4, 5);
    await soon(firstSec).toBe(5);

    await seek(2);
    await dragBy(page(), '[aria-label^="Framing: "]', 30, 0);
    await soon(first).toMatch(/placed by hand$/);
    const pinSecs = async () =>
      (await page().$$eval(PIN, (pins) => pins.map((pin) => (pin as HTMLElement).style.left))).map((left) =>
        tenths(Number.parseFloat(left) / (second - start)),
      );
    // The shot now ends at 5, so a pin pulled towards 9 stops at 5.
    await drag(FRAME_LANE, (await pinSecs()).at(-1)!, 9);
    await soon(async () => (await pinSecs()).at(-1)).toBe(5);
    await inspect('frame-marks');
    await seek(2);
    await dragBy(page(), '[aria-label^="Framing: "]', 30, 0);
    await soon(pinSecs).toEqual([2, 5]);
    await fromMenu(FRAME_LANE, 2, 'Delete pin');
    await soon(pinSecs).toEqual([5]);
    // With one pin left, the menu item is disabled and gives its reason in the title.
    await clickAt(FRAME_LANE, 5, 'right');
    await page().waitForSelector('[role=menuitem][aria-disabled=true][title="A box needs at least one pin"]');
    await pressKeys(page(), 'Escape');
    await seek(2);
    // Five undos cover the moved shot change, the first placing, the pin drag, the second pin and
    // its deletion. The two menu choices made earlier stay, as they cancel out. The last key
    // leaves frame editing.
    await pressKeys(page(), ...Array<string>(5).fill('Control+z'), 'f');
    await soon(firstSec).toBe(4);
    await page().waitForSelector(`${FRAME_LANE}:not([data-editing])`);
  },
);

test('pieces are reordered, trimmed, split and taken out', SLOW, async () => {
  const before = await steps();
  // A drag from 2 to 3 stays within its own piece and must change nothing, which is why the two
  // drags together count as one step.
  await drag(CUT_ROW, 2, 3);
  await drag(CUT_ROW, 2, 17);
  await soon(cut).toEqual(['S 0-10', 'M 0-10']);
  expect(await steps()).toBe(before + 1);

  await clickAt(CUT_ROW, 4);
  const { x: joint } = await at(CUT_ROW, 10);
  // Starting at 0.01 grabs the left edge of the piece. During the trim the next piece has to stay
  // at its old joint, to within half a pixel; the gap closes after the release.
  await drag(CUT_ROW, 0.01, 1, async () => {
    await soon(cut).toEqual(['S 1-10', 'M 0-10']);
    const next = await (await page().$(`${CUT_ROW} button:nth-of-type(2)`))!.boundingBox();
    expect(next!.x).toBeCloseTo(joint, 0);
  });
  await soon(() => steps()).toBe(before + 2);
  // After the first trim the piece fills master 0-9, so pulling its end from 9 to 6 takes the
  // source end from 10 to 7.
  await drag(CUT_ROW, 9, 6);
  await soon(cut).toEqual(['S 1-7', 'M 0-10']);
  // The first piece is now 6 seconds long, so master 11 is second 5 of the next one.
  await fromMenu(CUT_ROW, 11, 'Split here');
  await soon(cut).toEqual(['S 1-7', 'M 0-5', 'M 5-10']);
  await inspect('rows');
  await page().setViewport({ width: 1040, height: 680 });
  await inspect('rows-small');
  await page().setViewport({ width: 1920, height: 1080 });
  // The cut lasts 16 seconds here, so its end lying beyond 1800 pixels shows that the row has
  // grown back to the wide window before the next click is aimed.
  await soon(async () => (await at(CUT_ROW, 16)).x).toBeGreaterThan(1800);

  await fromMenu(CUT_ROW, 2, 'Take this piece out');
  await soon(cut).toEqual(['M 0-5', 'M 5-10']);
  await fromMenu(CUT_ROW, 7, 'Take this piece out');
  await soon(cut).toEqual(['M 0-5']);
  await fromMenu(CUT_ROW, 2, 'Take this piece out');
  await page().waitForSelector('[role=alert]::-p-text(That is the last piece)');
  await inspect('refusal');
  await click(page(), 'Dismiss');
  // Reorder, two trims, split and two removals make six steps. The refused removal adds none, so
  // the past returns to its old length.
  await pressKeys(page(), ...Array<string>(6).fill('Control+z'));
  await soon(cut).toEqual(['M 0-10', 'S 0-10']);
  expect(await steps()).toBe(before);
});

test('the transcript cuts a word and gives a turn, and a caption opens its word there', SLOW, async () => {
  await (await page().waitForSelector('[data-word]::-p-text(mother)'))!.click();
  expect(await street.evaluate((store) => store.getState().playhead)).toBeGreaterThan(10);
  await pressKeys(page(), 'Delete');
  // Cutting a word out of the middle splits the second interview in two, so the initials read M,
  // S, S.
  await soon(async () => (await cut()).map((piece) => piece[0]).join('')).toBe('MSS');
  await soon(async () => (await tips('[aria-label=Captions]')).join()).not.toMatch(/mother/i);

  await page().click('[role=listbox] button::-p-text(Person 1)');
  await page().waitForSelector(named('Who is talking?'));
  await inspect('who-row');
  await pickWho('Nobody');
  await soon(async () => (await tips(SPEAKER_LANE))[0]).toBe('Nobody — marked by hand');

  await page().click('[aria-label=Captions] button:last-of-type');
  await page().waitForSelector('section:last-of-type [role=listbox] input');
  await pressKeys(page(), 'Escape');
});

test('a chip in the transcript names a voice everywhere', SLOW, async () => {
  await click(page(), 'Automatic');
  // The second interview's first words lie before any turn that was marked by hand.
  await (await page().waitForSelector('section:last-of-type [role=listbox] button[style]'))!.click({
    count: 2,
  });
  await click(page(), 'Every time this voice speaks');
  await pickWho('New person');
  const { voices, people } = await street.evaluate((store) => {
    const { sources, people } = store.getState();
    return { voices: Object.values(sources[1]!.speakers.map), people };
  });
  // The choice must be stored in the voice map of the source, not as one more turn marked by hand.
  expect(voices).toContain(people.at(-1)!.id);
});

test('the panel styles the text, sets the framing and removes the silences', SLOW, async () => {
  await page().setViewport({ width: 1040, height: 680 });
  // Looks just at the block following an expanded button, so choices inside a closed fold are not
  // counted.
  const pressed = () => texts(page(), '[aria-expanded=true] + div [aria-pressed=true]');
  const [captionFold, titleFold] = await page().$$('button::-p-text(size & colour)');
  await titleFold!.click();
  await click(page(), 'Emphasis');
  await captionFold!.click();
  await soon(pressed).toContain('Text');
  expect(await pressed()).not.toContain('Emphasis');
  await inspect('text-looks');

  await click(page(), 'Framing settings');
  await page().waitForSelector('[aria-label="Reaction lasts"]');
  await page().$eval('::-p-text(Remove every silence)', (link) => link.scrollIntoView());
  await inspect('framing-settings');
  await click(page(), 'Let go on a reaction');
  await page().waitForSelector('[aria-label="Reaction lasts"]', { hidden: true });

  await click(page(), 'Remove every silence');
  // The word cut earlier left three pieces, so more than three means that silences were really
  // removed.
  await soon(async () => (await cut()).length).toBeGreaterThan(3);
  expect(await messageAfter(page(), () => pressKeys(page(), 'Control+z'))).toBe(
    'Undid removed silences in the interviews',
  );
});
