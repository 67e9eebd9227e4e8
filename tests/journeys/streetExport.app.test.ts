/*
 * Takes two made interviews through the street mode of the running app: they are dropped, titled,
 * given names and framings, cut, exported and brought back after a restart. The tests share one
 * window and each goes on from what the one before left, so they need their order and can't run
 * alone. Every speaker has a light of their own colour, which tells from a picture who is shown.
 * For the moments in `TURNS`, pictures of the stage are held against frames of the export, and
 * later against the stage after the restart.
 */
import { execFileSync } from 'node:child_process';
import { renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { JSHandle } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { useEditor } from '../../renderer/store/editor/useEditor.ts';
import type { StreetState, useStreet } from '../../renderer/store/street/useStreet.ts';
import { aboutVideo, UNTAGGED } from '../drivers/aboutVideo.ts';
import { comparable, frameOf, meanDifference, writeContactSheet } from '../drivers/comparePictures.ts';
import { dragBy } from '../drivers/window/clipsWindow.ts';
import { click, named, pressKeys, texts } from '../drivers/window/editorWindow.ts';
import { CARD, type ExportWindow, MAIN_BUTTON, openExportWindow } from '../drivers/window/exportWindow.ts';
import { storeWith } from '../drivers/window/storeWith.ts';
import { enterStreet } from '../drivers/window/streetWindow.ts';
import { lightIn, streetInterview } from '../fixtures/streetInterview.ts';

const SLOW = { timeout: 600_000 };
/**
 * Shorter than a test's own limit, so that a poll that never fits fails with the last value it
 * read instead of a bare timeout.
 */
const WAIT = 240_000;
const FACE_BOX = '[aria-label="Master shot"] [data-track]';
const BAR = '[aria-label="People in this interview"]';
const FPS = 30;
const SOUND_RATE = 8000;

let desk: ExportWindow;
let files: string[];
/**
 * Set by `enterAndDrop`, so it can't be used before the first drop, and is set again after the
 * restart.
 */
let street: JSHandle<Pick<typeof useStreet, 'getState' | 'setState'>>;
/**
 * Asked for on every use, so that no page from before a restart is held on to.
 */
const page = () => desk.app().page;
const soon = <T>(read: () => T | Promise<T>) => expect.poll(read, { timeout: WAIT });
/**
 * The way through JSON drops the store's functions, which can't be handed out of the page.
 */
const state = (): Promise<StreetState> =>
  street.evaluate((store) => JSON.parse(JSON.stringify(store.getState())));
const seek = (masterSec: number) => street.evaluate((store, t) => store.getState().setPlayhead(t), masterSec);
const names = () => page().$$eval('input[aria-label="Person name"]', (all) => all.map(({ value }) => value));
const press = (text: string) => page().locator(`button::-p-text(${text})`).click();
const block = (name: string) => `[title^="${name}.mp4 — drag"]`;
/**
 * Soft, so that a finding is reported without stopping the steps that later tests build on.
 */
const inspect = async (name: string) => expect.soft(await desk.inspect(`street-${name}`)).toEqual([]);

/** All that the user made, without the ids that every opening mints anew. */
async function work() {
  const { sources, timeline, people, whoTalks } = await state();
  return {
    ...{ people, whoTalks },
    sources: sources.map(({ name, words, edits, speakers, status }) => ({
      name,
      words,
      edits,
      speakers,
      status,
    })),
    cut: timeline.map(({ sourceId, start, end }) => ({ name: sourceId.split('-').at(-1), start, end })),
  };
}

/**
 * Serves the first start and the one after the restart alike, so both have the same window size
 * and export settings and their pictures can be compared.
 */
async function enterAndDrop(): Promise<void> {
  await page().setViewport({ width: 1920, height: 1080 });
  const editor = await storeWith<typeof useEditor>(page(), 'setMode');
  await editor.evaluate((store) => store.setState({ resolution: '720p', bitrate: 'small' }));
  await enterStreet(page());
  await desk.app().drop('[data-area=centre] ::-p-text(Drop your interviews)', ...files);
  // The mode's code is loaded only on entering, so its store can't be found any earlier.
  street = await storeWith<typeof useStreet>(page(), 'dropSources');
}

/**
 * Moves the playhead to a second of the cut and gives the stage's picture once the videos have
 * really arrived there.
 */
async function stageAt(masterSec: number): Promise<Buffer> {
  await seek(masterSec);
  await page().mouse.move(0, 0);
  await page().waitForFunction(
    (store, t) => {
      // The last piece that begins at or before `t`, so at a seam the later one counts.
      const piece = store
        .getState()
        .pieces()
        .findLast(({ at }) => at <= t)!;
      const shown = [...document.querySelectorAll<HTMLVideoElement>('[data-stage] video')].filter((video) =>
        video.checkVisibility(),
      );
      // Turns the second of the cut into one of the file: for a piece that stands at 9 and starts
      // at 5, second 10 is 5 + 10 - 9 = 6. Up to 0.09 s off is allowed, about two frames at 25 a
      // second, and `readyState` 2 means that the frame at that time can be shown.
      const isThere = ({ currentTime, seeking, readyState }: HTMLVideoElement) =>
        Math.abs(currentTime - (piece.start + t - piece.at)) < 0.09 && !seeking && readyState >= 2;
      // `every` is true for an empty list, so at least one visible video is asked for as well. The
      // cover over the stage must be hidden too, or it would be in the picture.
      return (
        shown.length > 0 &&
        shown.every(isThere) &&
        document.querySelector('[data-stage] [class*=cover][hidden]')
      );
    },
    {},
    street,
    masterSec,
  );
  // The videos being in place doesn't mean that they are painted; a few frames give the page time
  // to draw.
  await page().evaluate(async () => {
    for (let frame = 0; frame < 5; frame++) await new Promise(requestAnimationFrame);
  });
  // A capture beyond the viewport resizes the page for a moment, and may catch the stage in another place.
  return comparable(await (await page().$('[data-stage]'))!.screenshot({ captureBeyondViewport: false }));
}

beforeAll(async () => {
  desk = await openExportWindow();
  // Sizes and frame rates differ on purpose of the comparison: both must fit one output. The first
  // light goes with whoever speaks the first line, the second with the one who answers.
  files = await Promise.all([
    streetInterview(desk.at('Market.mp4'), {
      ...{ width: 960, height: 540, fps: 30, lights: ['red', 'green'] },
      lines: [
        'Tell me, what would you do if you won a million in the morning?',
        'I would buy a small house by the sea and never look at a clock again.',
      ],
    }),
    streetInterview(desk.at('Station.mp4'), {
      ...{ width: 800, height: 480, fps: 25, lights: ['blue', 'cyan'] },
      lines: [
        'And what about you, how would you spend all of that money?',
        'I would give half of it to my mother and travel with the rest.',
      ],
    }),
  ]);
}, SLOW.timeout);
// `desk` is missing when opening the window failed, and that failure should stay the one reported.
afterAll(() => desk?.[Symbol.asyncDispose]());

test('the mode is not offered, and none of its code is loaded before it is entered', SLOW, async () => {
  await page().waitForSelector(MAIN_BUTTON);
  expect(await page().$eval('body', ({ textContent }) => textContent)).not.toContain('Street');
  // Fetches every script the page has loaded so far and gives their text as one.
  const loadedCode = () =>
    page().evaluate(async () => {
      const scripts = performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('.js'));
      return (await Promise.all(scripts.map(async ({ name }) => (await fetch(name)).text()))).join();
    });
  // The last is another mode's text, which shows that the search finds what is there.
  const marks = [
    'lumvex.streetInterview',
    'Drop your interviews',
    'dropSources',
    'Master shot',
    'Whole recording',
  ];
  // Keeps the order of `marks`, so the result can be compared with the list itself.
  const marksLoaded = () => loadedCode().then((code) => marks.filter((mark) => code.includes(mark)));
  expect(await marksLoaded()).toEqual(['Whole recording']);
  await enterAndDrop();
  expect(await marksLoaded()).toEqual(marks);
});

test('the first drop asks for the title, the question and the picture', SLOW, async () => {
  const picture = desk.at('picture.png');
  execFileSync('ffmpeg', [
    '-v',
    'error',
    '-f',
    'lavfi',
    '-i',
    'smptebars=s=400x160',
    '-frames:v',
    '1',
    picture,
  ]);
  const footer = () => texts(page(), 'dialog .num, dialog footer button');
  await page().waitForSelector('dialog input:focus');
  // A title of nothing but a space isn't taken: Enter leaves the dialog at its first step.
  await page().keyboard.type(' \n');
  expect(await footer()).toEqual(['1 of 3', 'Cancel', 'Next']);
  await page().keyboard.type('We asked the town\n');
  await page().waitForSelector('dialog textarea:focus');
  await page().keyboard.type('What would you do with a million?');
  await inspect('wizard-question');
  await pressKeys(page(), 'Enter');
  // Without a picture this step is the last. Choosing one adds a step for its entrance, so the
  // count below becomes "3 of 4" and the button "Next".
  await soon(footer).toEqual(['3 of 3', 'Back', 'Skip and finish']);
  await desk.app().drop('dialog ::-p-text(Choose a picture)', picture);
  await page().waitForSelector('dialog img');
  expect(await footer()).toEqual(['3 of 4', 'Back', 'Next']);
  await page().click('dialog ::-p-text(Small)');
  await inspect('wizard-picture');
  await press('Next');
  await press('Zoom');
  await inspect('wizard-entrance');
  await page().click('dialog ::-p-text(Done)');
  await page().waitForSelector('::-p-text(image zooms in, and stays)');
  // Out of the way of the faces.
  await dragBy(page(), '[data-overlay="street-image"]', 0, -90);
});

test('they are heard, and their voices meet their faces', SLOW, async () => {
  // The entries are joined into one text, in which the phrase must come twice, once for each
  // interview.
  await soon(async () => (await texts(page(), '[aria-label="Interviews"] li')).join()).toMatch(
    /(2 people found.*){2}/,
  );
  await page().waitForSelector(`${MAIN_BUTTON}[data-kind=go]`);
  await press('Automatic');
  // Market is still first in the cut, so these are its own seconds: the question is asked at 2 and
  // answered at 7.
  await soon(async () => lightIn(await stageAt(2))).toBe('red');
  await soon(async () => lightIn(await stageAt(7))).toBe('green');
  for (const { speakers } of (await state()).sources) {
    expect(Object.keys(speakers.map)).toHaveLength(2);
    // Each voice must be matched to a face that was found; further faces without a voice are
    // allowed.
    expect(Object.values(speakers.faces)).toEqual(expect.arrayContaining(Object.values(speakers.map)));
  }
});

test('people are named and added, and a turn is marked and punched in on', SLOW, async () => {
  await seek(1);
  await page().locator('input[aria-label="Person name"]').fill('Jonas');
  await pressKeys(page(), 'Enter');
  await soon(names).toContain('Jonas');

  await stageAt(8);
  // Gives the turn at this moment to Jonas, so the red light must be seen half a second later.
  await page().click(`${BAR} ::-p-text(Jonas)`);
  await click(page(), 'Closer');
  expect(lightIn(await stageAt(8.5))).toBe('red');

  // Market takes about ten seconds, so this is some two seconds into Station.
  await stageAt(12);
  await press('Someone missing?');
  await page().locator('::-p-text(Click their face)').click();
  await page().click(FACE_BOX);
  await click(page(), 'Someone else');
  await press('New person');
  const follows = await storeWith<never>(page(), 'follow');
  await soon(() =>
    follows.evaluate((store: { getState(): { byKey: Record<string, { status: string }> } }) =>
      Object.values(store.getState().byKey).map(({ status }) => status),
    ),
  ).toEqual(['done']);
});

test('two people are shown, one above the other', SLOW, async () => {
  // About 7.5 s into Station, during the answer.
  await stageAt(17.5);
  await pressKeys(page(), 'f');
  await press('Two people');
  await dragBy(page(), named('Framing: Bottom'), -300, 0);
  await inspect('two-people');
  await pressKeys(page(), 'Escape');
  await page().waitForSelector('[data-row=frame] [title^="Two people"]');
});

test('pieces are moved, trimmed and split on the cut row, and a word is cut', SLOW, async () => {
  const width = await page().$eval(block('Market'), ({ clientWidth }) => clientWidth);
  // More than its own width to the right, which takes Market past Station.
  await dragBy(page(), block('Market'), width * 1.2, 0);
  await page().click(block('Station'));
  // Market's ten seconds fill `width`, so a tenth of it takes about one second off Station's end,
  // from 10 to 9.
  await dragBy(page(), named('Move where this piece ends'), -width / 10, 0);
  // The click lands in the middle of the block, which is why the split is expected near second 5.
  await page().click(block('Market'), { button: 'right' });
  await page().locator('::-p-text(Split here)').click();
  // With no decimals asked for, `closeTo` accepts less than half a second either way.
  const near = (sec: number) => expect.closeTo(sec, 0);
  expect((await work()).cut).toEqual([
    { name: 'Station.mp4', start: 0, end: near(9) },
    { name: 'Market.mp4', start: 0, end: near(5) },
    { name: 'Market.mp4', start: near(5), end: near(10) },
  ]);

  await click(page(), 'Transcript');
  await page().locator('[data-area=left] ::-p-text(mother)').click();
  await pressKeys(page(), 'Delete');
  // The word is taken out of the middle of Station, which leaves a piece on either side of it:
  // three become four.
  await soon(() => street.evaluate((store) => store.getState().pieces().length)).toBe(4);
});

/** Who must be seen at a second of which interview, in playing order. */
const TURNS = [
  ['Station', 1.5, 'blue'],
  ['Station', 5.8, 'cyan'],
  // Two people: he stands in the upper half.
  ['Station', 8, 'cyan'],
  ['Market', 2, 'red'],
  ['Market', 6.5, 'green'],
  ['Market', 8.6, 'red'],
] as const;

/**
 * Finds where each turn has ended up in the current cut. With a piece that stands at 14 and starts
 * at 5, second 6.5 of the file is (14 + 6.5 - 5) * 30 = frame 465. A turn whose second has been
 * cut away has no piece and makes this throw.
 */
async function turnFrames(): Promise<number[]> {
  const pieces = await street.evaluate((store) => store.getState().pieces());
  return TURNS.map(([name, sec]) => {
    const piece = pieces.find(
      ({ sourceId, start, end }) => sourceId.includes(name) && start <= sec && sec < end,
    )!;
    return Math.round((piece.at + sec - piece.start) * FPS);
  });
}

async function stagePictures(): Promise<Buffer[]> {
  const pictures: Buffer[] = [];
  // One after the other, since there is only one stage to move.
  for (const frame of await turnFrames()) pictures.push(await stageAt(frame / FPS));
  return pictures;
}

/**
 * The sound as one channel of 32-bit floats. That is 32,000 bytes a second, so Node's default
 * limit of 1 MiB for a program's output holds about 32 s.
 */
function soundOf(path: string): number[] {
  const bytes = execFileSync('ffmpeg', [
    '-v',
    'error',
    '-i',
    path,
    '-ac',
    '1',
    '-ar',
    `${SOUND_RATE}`,
    '-f',
    'f32le',
    '-',
  ]);
  // The copy has a buffer of its own that starts at zero; the one behind a Node buffer may be
  // larger and start elsewhere.
  return [...new Float32Array(Uint8Array.from(bytes).buffer)];
}

/** 1 when two sounds get louder and softer together, taken in twentieths of a second. */
function likeness(...sounds: [number[], number[]]): number {
  // 400 samples, a twentieth of a second.
  const size = SOUND_RATE / 20;
  // Whatever the longer sound has beyond the shorter one is left out.
  const length = Math.floor(Math.min(...sounds.map((sound) => sound.length)) / size);
  const [a, b] = sounds.map((sound) =>
    Array.from({ length }, (_, at) => Math.hypot(...sound.slice(at * size, (at + 1) * size))),
  ) as [number[], number[]];
  // Divided by the size of both curves, so a sound that is merely louder throughout still gives 1.
  // Silence on either side gives NaN, which passes no comparison.
  return a.reduce((sum, level, at) => sum + level * b[at]!, 0) / (Math.hypot(...a) * Math.hypot(...b));
}

test('the video shows what the stage showed', SLOW, async () => {
  const shown = await stagePictures();
  const output = desk.at('out', 'street.mp4');
  desk.app().dialogs.save(output);
  await desk.confirmExport();
  await page().waitForSelector(`${CARD} ::-p-text(Close)`, SLOW);
  expect(await texts(page(), CARD)).toEqual([expect.stringContaining('Show in folder')]);
  await page().click(`${CARD} ::-p-text(Close)`);

  const made = await Promise.all((await turnFrames()).map((frame) => frameOf(output, frame)));
  if (process.env.TESSARY_SHOTS)
    await writeContactSheet([...shown, ...made], join(process.env.TESSARY_SHOTS, 'street-export.png'));
  // Checked first and exactly, since a wrong person would make the differences below hard to read.
  expect(made.map(lightIn)).toEqual(TURNS.map(([, , light]) => light));
  // The whole frame, then the rows of the title, the question, the picture and the captions.
  const bands = [
    [0, 1],
    [0.06, 0.1],
    [0.12, 0.22],
    [0.23, 0.35],
    [0.8, 0.86],
  ] as const;
  // Six turns by five bands make thirty values, and the largest counts. In the whole frame a
  // missing line of text would hardly show; in its own narrow band it does.
  const differences = made.flatMap((picture, turn) =>
    bands.map((band) => meanDifference(picture, shown[turn]!, band)),
  );
  expect.soft(Math.max(...differences)).toBeLessThan(18);
  const cutSec = await street.evaluate((store) => store.getState().durationSec());
  expect(aboutVideo(output)).toMatchObject({ ...UNTAGGED, durationSec: expect.closeTo(cutSec, 1) });
  // The sound that the cut should have, put together from the interviews' own files in playing
  // order, without the parts that were cut.
  const heard = (await street.evaluate((store) => store.getState().pieces())).flatMap(
    ({ path, start, end }) =>
      soundOf(path).slice(Math.round(start * SOUND_RATE), Math.round(end * SOUND_RATE)),
  );
  expect(likeness(soundOf(output), heard)).toBeGreaterThan(0.95);
  // No caption takes the next interview's first words.
  expect(await texts(page(), '[aria-label=Captions] button')).toContainEqual(
    expect.stringMatching(/^Tell me/i),
  );
  await soon(desk.ledger).toEqual([expect.stringMatching(/^reserved.*: settled$/)]);
});

test(
  'an export that is cancelled, or whose interview is broken, hands its tokens back once',
  SLOW,
  async () => {
    const balance = await desk.balance();
    const refunded = 'reserved, refunded: refunded';
    desk.app().dialogs.save(desk.at('out', 'cancelled.mp4'));
    await desk.confirmExport();
    await page().locator(`${CARD} button::-p-text(Cancel)`).click();
    // The first entry is the finished export of the test before.
    await soon(() => desk.ledger().slice(1)).toEqual([refunded]);

    const [, station] = files as [string, string];
    // Set aside and not deleted, because the restart test drops the same file again.
    renameSync(station, `${station}.kept`);
    writeFileSync(station, 'no video');
    desk.app().dialogs.save(desk.at('out', 'failed.mp4'));
    await desk.confirmExport();
    await page().waitForSelector(`${CARD} ::-p-text(has no readable video)`);
    renameSync(`${station}.kept`, station);
    await page().click(`${CARD} ::-p-text(Close)`);
    await soon(() => desk.ledger().slice(1)).toEqual([refunded, refunded]);
    expect(await desk.balance()).toBe(balance);
  },
);

test('after a restart the same files bring everything back', SLOW, async () => {
  // Both are read before the restart, which ends the store they come from.
  const [before, shown] = [await work(), await stagePictures()];
  await desk.launchAgain();
  await enterAndDrop();
  await soon(work).toEqual(before);
  // The title, question and picture were remembered, so they aren't asked for again.
  expect(await page().$('dialog')).toBeNull();
  await page().waitForSelector('[data-overlay="street-image"] img');
  // Takes the whole round of pictures again until they fit, as some of the work may still be
  // coming back. The limit is far lower than for the export, because here neither side has been
  // encoded.
  await soon(async () => {
    const again = await stagePictures();
    return Math.max(...again.map((picture, turn) => meanDifference(picture, shown[turn]!)));
  }).toBeLessThan(2);
});
