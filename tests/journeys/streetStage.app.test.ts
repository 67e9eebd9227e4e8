/*
 * Drives the street stage with two generated interviews, from a failed hearing through naming
 * faces, giving turns and placing overlays to playback and a missing file. The first test drops
 * the files and fills the two store handles, so the later ones cannot run without it. They also
 * build on each other: the name Jonas, the small window and the undo past carry over. Checks read
 * the page where a user would see the result and the stores where the page does not show it.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync, renameSync } from 'node:fs';
import type { JSHandle } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { useStreet } from '../../renderer/store/street/useStreet.ts';
import type { useStreetInterview } from '../../renderer/store/street/useStreetInterview.ts';
import { dragBy } from '../drivers/window/clipsWindow.ts';
import { click, named, overflowing, pressKeys, texts } from '../drivers/window/editorWindow.ts';
import { type ExportWindow, MAIN_BUTTON, openExportWindow } from '../drivers/window/exportWindow.ts';
import { storeWith } from '../drivers/window/storeWith.ts';
import { enterStreet } from '../drivers/window/streetWindow.ts';
import { realPeople } from '../fixtures/realPeople.ts';

const SLOW = 600_000;
const FACE_BOX = '[aria-label="Master shot"] [data-track]';
const BAR = '[aria-label="People in this interview"]';
/**
 * Matches the buttons on the stage that stand for people outside the current framing.
 */
const MARKER = '[data-stage] button[data-offscreen]';
const PICTURE = '[data-overlay="street-image"]';
const TITLE = '[data-overlay="street-title"]';

/**
 * Keeps just the two store members that the evaluated callbacks use, leaving out the call
 * signature of the hook.
 */
type Handle<Hook extends { getState: unknown; setState: unknown }> = JSHandle<
  Pick<Hook, 'getState' | 'setState'>
>;
let desk: ExportWindow;
let street: Handle<typeof useStreet>;
let setup: Handle<typeof useStreetInterview>;
const page = () => desk.app().page;
const soon = <T>(read: () => T | Promise<T>) => expect.poll(read, { timeout: 240_000 });
const seek = (masterSec: number) => street.evaluate((store, t) => store.getState().setPlayhead(t), masterSec);
const names = () => page().$$eval('input[aria-label="Person name"]', (all) => all.map(({ value }) => value));

/**
 * Builds an eight-second film in which the left person talks for the first half and the right one
 * for the second, then lays a synthetic voice over it. The path returned is the finished file,
 * whose name the interface and later tests rely on.
 */
async function interview(name: string, wall: string, said: string): Promise<string> {
  const people = [
    { who: 'headset' as const, size: 0.6, x: 0.27, talks: [{ start: 0, end: 4 }] },
    { who: 'glasses' as const, size: 0.6, x: 0.73, talks: [{ start: 4, end: 8 }] },
  ];
  const film = await realPeople({ width: 960, height: 540, shots: [{ seconds: 8, wall, people }] });
  const [voice, path] = [desk.at(`${name}.wav`), desk.at(`${name}.mp4`)];
  execFileSync('flite', ['-voice', 'slt', '-t', said, '-o', voice]);
  // The picture is copied unchanged. apad adds silence without end after the speech, so the limit
  // of 8 seconds is what makes the command finish.
  execFileSync('ffmpeg', [
    '-v',
    'error',
    '-i',
    film,
    '-i',
    voice,
    '-c:v',
    'copy',
    '-af',
    'apad',
    '-t',
    '8',
    path,
  ]);
  return path;
}

async function inspect(name: string): Promise<void> {
  expect(await desk.inspect(`street-${name}`)).toEqual([]);
  expect(await overflowing(page())).toEqual([]);
}

beforeAll(async () => {
  desk = await openExportWindow();
  await page().setViewport({ width: 1920, height: 1080 });
  await enterStreet(page());
}, SLOW);
afterAll(() => desk?.[Symbol.asyncDispose]());

test('dropped interviews tell of a failed hearing, and then of what was found', {
  timeout: SLOW,
}, async () => {
  const files = await Promise.all([
    interview(
      'Market square',
      '0x51677d',
      'I would buy a small house by the sea and never look at a clock again.',
    ),
    interview('Station', '0x8a6f55', 'I would give half of it to my mother and travel with the rest.'),
  ]);
  await inspect('empty');
  // The relay has to be down before the drop, or the hearing could succeed before the failure is
  // seen.
  desk.relay.behave('down');
  await desk.app().drop('[data-area=centre] ::-p-text(Drop your interviews)', ...files);
  street = await storeWith<typeof useStreet>(page(), 'dropSources');
  setup = await storeWith<typeof useStreetInterview>(page(), 'selectStageEl');
  await setup.evaluate((store) => {
    store
      .getState()
      .setOptions({ questionTitle: 'We asked the town', questionText: 'What would you do with a million?' });
    store.getState().confirm();
  });
  // The label of the retry button is part of the alert's text, which is why "Try again" appears
  // twice.
  await soon(() => texts(page(), '[aria-label="Interviews"] [role=alert]')).toEqual(
    Array(2).fill('Couldn’t hear this one — try it again Try again'),
  );
  await inspect('unheard');
  desk.relay.behave('pass');
  // The two retries go through different controls: the first through the interview's own button,
  // the second through the main button, where the locator waits until it can be clicked.
  await page().click('[aria-label="Interviews"] button::-p-text(Try again)');
  await page().locator(`${MAIN_BUTTON}::-p-text(Try again)`).click();
  await soon(async () => (await texts(page(), '[aria-label="Interviews"] li')).join()).toMatch(
    /(2 people found.*){2}/,
  );
  await soon(() => street.evaluate((store) => store.getState().sources.map(({ status }) => status))).toEqual([
    'ready',
    'ready',
  ]);
});

test('a face is named in the picker, and clicks on faces and markers give the turn', {
  timeout: SLOW,
}, async () => {
  await soon(names).toEqual(['Person 1', 'Person 2']);
  await page().click(FACE_BOX, { button: 'right' });
  await page().waitForSelector(`${named('Who is this?')}`);
  await pressKeys(page(), 'End', 'Enter');
  // The newline is typed as Enter and so confirms the name.
  await page().keyboard.type('Jonas\n');
  await soon(names).toEqual(['Jonas', 'Person 2']);

  await page().click(FACE_BOX);
  await soon(() => texts(page(), `${BAR} [aria-pressed=true]`)).toEqual(['Jonas']);
  // From second 4 the turn goes to the second person in a closer shot. That leaves Jonas outside
  // the picture, so the marker carries his name.
  await seek(4);
  await click(page(), 'Closer');
  await (await page().waitForSelector(`${BAR} button:nth-child(2)`))!.click();
  await soon(() => texts(page(), MARKER)).toEqual(['Jonas']);
  await page().waitForSelector(`${BAR} button:nth-child(2) canvas`);
  await inspect('stage');

  await page().click(MARKER, { button: 'right' });
  await page().waitForSelector('[role=menu] [aria-current]');
  await inspect('picker');
  await pressKeys(page(), 'Escape');
  await seek(6);
  // Clicking the marker gives Jonas the turn from 6, and the marker changes over to the person who
  // has now left the frame.
  await page().click(MARKER);
  await soon(() => texts(page(), MARKER)).toEqual(['Person 2']);

  // The window keeps this size for the rest of the tests.
  await page().setViewport({ width: 1040, height: 680 });
  await inspect('stage-small');
  await page().click('[data-stage] ::-p-text(Edit frame)');
  await page().waitForSelector('::-p-text(+ Add person)');
  await inspect('frame-editor');
  await pressKeys(page(), 'Escape');
  await page().waitForSelector(MARKER);
});

test('a face that was found already is not added twice', { timeout: SLOW }, async () => {
  await seek(1);
  await page().click('::-p-text(Someone missing?)');
  await page().locator('::-p-text(Click their face)').click();
  // At second 1 the first face box belongs to Jonas, so the picker has to recognise him instead of
  // offering a new person straight away.
  await page().click(FACE_BOX);
  await page().waitForSelector(`::-p-text("It's Jonas (already found)")`);
  await inspect('add-face');
  await click(page(), 'Someone else');
  await soon(() => texts(page(), '[aria-label="Who is this?"] button')).toEqual(['New person']);
  await pressKeys(page(), 'Escape');
});

test('the picture enters with the video, and leaves after its time', { timeout: SLOW }, async () => {
  const path = desk.at('picture.png');
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'smptebars=s=400x200', '-frames:v', '1', path]);
  // The callback runs in the page and cannot see variables of the test, so the path and the
  // encoded bytes are passed as arguments.
  await setup.evaluate(
    (store, file, bytes) => {
      store.getState().setReferenceImage(file, `data:image/png;base64,${bytes}`);
      store.getState().setOptions({ imageStay: false, revealHoldSec: 1, imageScale: 0.5 });
    },
    path,
    readFileSync(path, 'base64'),
  );
  // Gives undefined when the image is not in the page, which is what the check at second 3
  // expects.
  const opacity = () => page().$$eval(`${PICTURE} img`, (all) => all[0]?.style.opacity);
  // At 0.3 the picture is half faded in and at 3 it is gone. Second 1 comes last, so that the
  // picture is in full view for the click and the corner drag below.
  for (const [masterSec, expected] of [
    [0.3, '0.5'],
    [3, undefined],
    [1, '1'],
  ] as const) {
    await seek(masterSec);
    await soon(opacity).toBe(expected);
  }
  await page().click(PICTURE);
  await inspect('picture');
  await dragBy(page(), `${PICTURE} [data-corner=se]`, 20, 10);
  expect(await setup.evaluate((store) => store.getState().options.imageScale)).toBeGreaterThan(0.55);
  await pressKeys(page(), 'Control+z');
  expect(await setup.evaluate((store) => store.getState().options.imageScale)).toBe(0.5);
});

test('the title is dragged no further than the frame’s edge', { timeout: SLOW }, async () => {
  await dragBy(page(), TITLE, -400, 150);
  const gap = () =>
    page().$eval(
      TITLE,
      (title) =>
        title.getBoundingClientRect().left - title.closest('[data-stage]')!.getBoundingClientRect().left,
    );
  // The absolute value catches a title that slipped past the edge as well as one that stopped
  // short of it.
  await soon(async () => Math.abs(await gap())).toBeLessThan(2);
  // The picture's resize was undone in the test before, so this drag is the one step in the past.
  expect(await setup.evaluate((store) => store.getState().stageHistory.past.length)).toBe(1);
});

test('the player crosses cuts and interviews, and shows nothing before a piece', {
  timeout: SLOW,
}, async () => {
  // The whole loop runs inside the page, so it can look at the video once per animation frame
  // without a round trip to the test.
  const shown = await street.evaluate(async (store) => {
    const [first, second] = store.getState().sources.map(({ id }) => id) as [string, string];
    // The pieces skip a short gap, change file and then jump back in the first file. Their lengths
    // of 0.6, 0.65, 1 and 1 add up to 3.25, where the playhead must end.
    const cut = [
      [first, 6, 6.6],
      [first, 6.75, 7.4],
      [second, 5, 6],
      [first, 1, 2],
    ] as const;
    store.setState({
      timeline: cut.map(([sourceId, start, end], index) => ({ id: `cut-${index}`, sourceId, start, end })),
      playhead: 0,
    });
    const video = document.querySelector<HTMLVideoElement>('[data-stage] video')!;
    const cover = document.querySelector<HTMLElement>('[data-stage] [class*=cover]')!;
    const seen: [file: string, sec: number][] = [];
    store.getState().setPlaying(true);
    while (store.getState().playing) {
      // A frame counts as seen when the cover is off and no seek is running.
      if (cover.hidden && !video.seeking)
        seen.push([video.src.includes('Station') ? 'second' : 'first', video.currentTime]);
      await new Promise(requestAnimationFrame);
    }
    return { seen, playhead: store.getState().playhead };
  });
  // Names each sample by the piece it can belong to, and "cut" stands for a time before any piece
  // of that file: 0.4 in the first file gives "cut", 6.8 gives "late". The set keeps the order of
  // first appearance, so the check covers the playing order as well.
  const pieceOf = ([file, sec]: [string, number]) =>
    file === 'second' ? (sec >= 5 ? 'second' : 'cut') : sec >= 6 ? 'late' : sec >= 1 ? 'early' : 'cut';
  expect([...new Set(shown.seen.map(pieceOf))]).toEqual(['late', 'second', 'early']);
  expect(shown.playhead).toBeCloseTo(3.25);
});

test('a missing file blanks only its own interview', { timeout: SLOW }, async () => {
  // The file stays moved away, so a test that needs this interview has to come before this one.
  renameSync(desk.at('Station.mp4'), desk.at('elsewhere.mp4'));
  await street.evaluate((store) =>
    store.setState(({ sources }) => ({
      sources: sources.with(1, { ...sources[1]!, id: 'gone' }),
      timeline: [sources[0]!.id, 'gone'].map((sourceId) => ({ id: sourceId, sourceId, start: 0, end: 2 })),
      playhead: 3,
    })),
  );
  // The text stops before the apostrophe, so the match does not depend on how that is written.
  const note = '::-p-text(This video isn)';
  await page().waitForSelector(note);
  await inspect('missing');
  await seek(1);
  await page().waitForSelector(note, { hidden: true });
  await page().waitForSelector('[data-stage] [class*=cover][hidden]');
});
