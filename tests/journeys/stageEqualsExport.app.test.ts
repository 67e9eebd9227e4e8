// Screenshots of the stage beside the exported frames of the same moments. With TESSARY_CONTACT_SHEET=<file.png>
// every built-in look is compared instead of a few, and all pairs are written there.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { JSHandle, Page } from 'puppeteer-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { TEMPLATES } from '../../shared/looks/builtInLooks.ts';
import type { ReframeCrop, ReframeTimeline } from '../../shared/records/framing.ts';
import { launchApp, type TestApp } from '../drivers/app.ts';
import { startBackend, type TestBackend } from '../drivers/backend.ts';
import {
  type Band,
  comparable,
  frameOf,
  inkBox,
  meanDifference,
  writeContactSheet,
} from '../drivers/comparePictures.ts';
import { zoomOf } from '../drivers/records/zoomOf.ts';
import { click, pressKeys } from '../drivers/window/editorWindow.ts';
import {
  exportTo,
  openOnStage,
  type StageStores,
  setTranscript,
  showMoment,
} from '../drivers/window/stage.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const SHEET = process.env.TESSARY_CONTACT_SHEET;
const LOOKS = SHEET ? TEMPLATES.map(({ name }) => name) : ['Marker', 'Skyline'];
/**
 * Each word starts 0.35 s after the one before and lasts 0.3 s, so there is a gap of 0.05 s
 * between them. "biggest", at index 3, runs from 1.05 to 1.35 s, and frame 39 at 30 frames a
 * second is 1.3 s.
 */
const WORDS = ['We', 'lost', 'the', 'biggest', 'customer', 'overnight'].map((word, index) => ({
  word,
  start: index * 0.35,
  end: index * 0.35 + 0.3,
}));
/** Late in "biggest", when its entrance is over. */
const FRAME = 39;
/**
 * Shares of the picture's height that meet without a gap. The watermark, which `open` puts at `cy:
 * 0.5`, falls in the middle one, so each kind of overlay is measured apart from the others.
 */
const BANDS: Record<string, Band> = { title: [0, 0.42], watermark: [0.42, 0.58], caption: [0.58, 1] };

const folder = mkdtempSync(join(tmpdir(), 'tessary-stage-'));
const fontFile = (name: string) =>
  fileURLToPath(new URL(`../../build/resources/engine/fonts/${name}`, import.meta.url));
/**
 * Plays both the font catalogue and its style sheets, told apart by the path; every other path
 * gets the font file itself. The style sheet points back to whatever host was asked, so the port
 * need not be known here.
 */
const fontService = createServer(({ url = '', headers }, answer) => {
  if (url.startsWith('/metadata'))
    answer.end('{"familyMetadataList":[{"family":"Bangers","category":"display"}]}');
  else if (url.startsWith('/css')) answer.end(`src: url(http://${headers.host}/face.ttf) format('truetype')`);
  else answer.end(readFileSync(fontFile('Bangers-Regular.ttf')));
});
/**
 * Stage and export alternate in it. Its length also names the next exported video.
 */
const pairs: Buffer[] = [];
let backend: TestBackend;
let app: TestApp;
let page: Page;
let stores: JSHandle<StageStores>;

beforeAll(async () => {
  backend = await startBackend();
  // Port 0 lets the system choose a free one, so the address can be read only once the server
  // listens, and the app must be launched after that because it gets the address in its
  // environment.
  await new Promise<void>((resolve) => fontService.listen(0, '127.0.0.1', resolve));
  const fonts = `http://127.0.0.1:${(fontService.address() as AddressInfo).port}`;
  const { email, password } = await backend.createAccount();
  const account = {
    LUMVEX_API_ORIGIN: backend.origin,
    LUMVEX_ADMIN_EMAIL: email,
    LUMVEX_ADMIN_PASSWORD: password,
  };
  app = await launchApp({
    env: { ...account, LUMVEX_FONT_CATALOGUE_ORIGIN: fonts, LUMVEX_FONT_CSS_ORIGIN: fonts },
  });
  page = app.page;
  // Zero switches off the page's own time limits, so a slow wait is ended by the test's limit
  // alone.
  page.setDefaultTimeout(0);
  await page.setViewport({ width: 1400, height: 1300 });
});

afterAll(async () => {
  // Written first, so that trouble while shutting down can't cost the sheet. It is also written
  // when comparisons have failed, which is when it is wanted most.
  if (SHEET && pairs.length > 0) await writeContactSheet(pairs, SHEET);
  await app.close();
  await backend.remove();
  fontService.close();
  rmSync(folder, { recursive: true });
});

/**
 * Starts over with a fresh page and opens the video at `path`. The reload ends the old page's
 * handles, so `stores` is replaced here and must be read after this call, not kept from before it.
 */
async function open(path: string): Promise<void> {
  await page.reload();
  stores = await openOnStage(app, path);
  await stores.evaluate(({ editor }) => {
    const state = editor.getState();
    // A known start for every test; one that needs speaker tracking turns it on again afterwards.
    editor.setState({ speakerTracking: false, tighten: 'off', resolution: '720p' });
    state.commitTitleEdit('The hire that cost me a whole year', '');
    state.setText('wm', '@ada');
    state.setPosition('wm', { cx: 0.95, cy: 0.5 });
  });
  await setTranscript(stores, WORDS);
  // The engine's framing, asked for at the drop, would else arrive later and replace one that a test has set.
  await page.waitForFunction(
    ({ reframes }) => Object.values(reframes.getState().byClip).every(({ status }) => status !== 'loading'),
    {},
    stores,
  );
  // The frame's round corners and the safe-area frame belong to the editor, not to the video.
  await page.addStyleTag({
    content: '[data-stage] { border-radius: 0 !important } [class*=safeArea] { display: none }',
  });
}

/** The stage and the export at each of the frames. */
async function stageAndExport(...frames: number[]): Promise<[Buffer, Buffer][]> {
  // Drops the selection a test may have left, such as the title in the font test.
  await stores.evaluate(({ editor }) => editor.getState().selectStage(null));
  // The number grows by two for each frame taken, so after a first call with one frame the second
  // video is "2.mp4".
  const video = join(folder, `${pairs.length}.mp4`);
  await exportTo(app, video);
  // Away from the stage, so that nothing on it is drawn as hovered.
  await page.mouse.move(0, 0);
  const taken: [Buffer, Buffer][] = [];
  for (const frame of frames) {
    // A twentieth of a frame past its start, so that rounding can't fall back to the frame before:
    // 39 becomes 39.05 / 30, about 1.3017 s.
    await showMoment(page, stores, (frame + 0.05) / 30);
    const stage = await (await page.$('[data-stage]'))!.screenshot({ captureBeyondViewport: false });
    taken.push([await comparable(stage), await frameOf(video, frame)]);
  }
  // Kept before anything is compared, so that the sheet also has the pairs that turn out
  // different.
  pairs.push(...taken.flat());
  return taken;
}

/**
 * Makes one export and holds it against the stage in two ways: where the ink of a band ends on
 * each side, and how much the band's pixels differ. The first catches an overlay that has moved,
 * the second one that looks different in the same place.
 */
async function expectSameOverlays(): Promise<void> {
  const [stage, exported] = (await stageAndExport(FRAME))[0]!;
  for (const [name, band] of Object.entries(BANDS)) {
    const edges = inkBox(exported, band);
    // The edge that moved furthest counts. Edges are shares, not pixels: 0.105 beside 0.1 is off
    // by 0.005, printed as 0.50 %, and the limit of 0.01 is one percent.
    const offBy = Math.max(...inkBox(stage, band).map((edge, index) => Math.abs(edge - edges[index]!)));
    // Another line break, or another lit word, differs by far more than the softer edges of encoded text.
    const difference = meanDifference(stage, exported, band);
    if (SHEET)
      console.log(`${name}: off by ${(offBy * 100).toFixed(2)} %, differs by ${difference.toFixed(2)}`);
    // Soft, so that a band that fails doesn't hide the results of the others.
    expect.soft(offBy, name).toBeLessThanOrEqual(0.01);
    expect.soft(difference, name).toBeLessThan(3);
  }
}

describe('on a plain background', () => {
  // The video is opened once for the whole group, so each test begins with what the one before it
  // left on the stage.
  beforeAll(() => {
    const plain = join(folder, 'plain.mp4');
    // One flat colour leaves the overlays as the only thing that stands out. 2.2 s are 66 frames,
    // enough for `FRAME`. The silent sound has no end of its own; `-shortest` stops it with the
    // picture, or ffmpeg would never finish.
    const inputs = [
      '-f',
      'lavfi',
      '-i',
      'color=0x607080:s=180x320:r=30:d=2.2',
      '-f',
      'lavfi',
      '-i',
      'anullsrc',
    ];
    execFileSync('ffmpeg', ['-v', 'error', ...inputs, '-shortest', '-pix_fmt', 'yuv420p', plain]);
    return open(plain);
  });

  test.each(LOOKS)('the %s look stands where the export draws it', async (name) => {
    await page.click(`[title="Apply the ${name} look"]`);
    await expectSameOverlays();
  });

  test('a catalogue font, an uploaded one and the advanced rows reach the export', async () => {
    const inspect = (el: 'caption' | 'title') =>
      stores.evaluate(({ editor }, chosen) => editor.getState().selectStage(chosen), el);
    // Goes by the beginning of a title, and clicks one after the other, since a click may bring up
    // the button that the next one needs.
    const press = async (...titles: string[]) => {
      for (const title of titles) await page.locator(`[title^="${title}"]`).click();
    };
    // Waits until the picker has closed and shows the font, so that the next click doesn't meet an
    // open list.
    const fontIs = (name: string) =>
      page.waitForSelector(`[title="Choose a font"][aria-expanded=false] ::-p-text(${name})`);
    // Sets a common start, whichever look the tests before have left.
    await press('Apply the Studio look');

    await inspect('caption');
    await press('Choose a font');
    await page.keyboard.type('bang');
    // The first entry under a heading that has another heading before it, so a Bangers listed in
    // the first section is not taken.
    await page.locator('h4 ~ h4 + [title=Bangers]').click();
    await fontIs('Bangers');
    await click(page, 'More');
    await press(
      'Pop it larger',
      'Align left',
      'Each line in its own',
      'Hard shadow',
      'Accent colour on small',
    );
    await page.focus('[aria-label=Tilt] [title=Increase]');
    await pressKeys(page, 'Enter', 'Enter', 'Enter');

    await inspect('title');
    // The file is named before the press that asks for it.
    app.dialogs.open(fontFile('Caveat-Bold.ttf'));
    await press('Choose a font', 'Upload your own font');
    await fontIs('Caveat');
    await press('The letters invert', 'Emphasise one word', 'Force UPPERCASE');
    await expectSameOverlays();
  });
});

test('a grade with fill and backdrop, a zoom and a split framing look as they are exported', async () => {
  const { path } = await spokenFootage({ seconds: 2.2, width: 1920, height: 1080, frameRate: 30 });
  await open(path);
  // A crop of fixed size that goes from `x` at the start to `toX` at 2.2 s, or stands still when
  // `toX` is left out.
  const crop = (track: number, w: number, h: number, x: number, toX = x): ReframeCrop => ({
    ...{ track, w, h },
    keyframes: [0, 2.2].map((t) => ({ t, x: t ? toX : x, y: 0 })),
  });
  const timeline: ReframeTimeline = {
    ...{ version: 1, width: 1920, height: 1080 },
    segments: [
      { start: 0, end: 1.5, layout: 'single', crops: [crop(0, 608, 1080, 400, 560)] },
      { start: 1.5, end: 2.2, layout: 'split', crops: [crop(0, 810, 720, 200), crop(1, 810, 720, 1000)] },
    ],
  };
  await stores.evaluate(
    ({ editor, reframes }, framing, zoom) => {
      const id = editor.getState().selectedClipId!;
      // Replaces the framing of all clips, so it has to follow `open`, which waits until none is
      // loading.
      reframes.setState({
        byClip: { [id]: { status: 'ready', timeline: framing, maxPeople: null, punchKey: null } },
      });
      editor.setState({ speakerTracking: true, trackingMode: 'follow' });
      editor.getState().writeZooms(id, [zoom]);
    },
    timeline,
    zoomOf(0.9, 1.45, { scale: 1.3 }),
  );
  await click(page, 'Moody');
  await click(page, 'Caption backdrop');
  // At 30 frames a second these are 0.6, 1.3 and 2 s: the first two lie in the single framing,
  // which ends at 1.5 s, the last in the split one. The whole picture is compared here, not bands.
  for (const [stage, exported] of await stageAndExport(18, FRAME, 60)) {
    if (SHEET) console.log(`picture: differs by ${meanDifference(stage, exported).toFixed(2)}`);
    expect.soft(meanDifference(stage, exported)).toBeLessThanOrEqual(4);
  }
});

test.each([0, 90] as const)(
  'a graded picture turned by %i° looks the same playing as paused',
  async (rotation) => {
    const size = rotation ? { width: 360, height: 640 } : { width: 1280, height: 720 };
    await open((await spokenFootage({ seconds: 2.2, ...size, rotation })).path);
    await click(page, 'Warm');
    await showMoment(page, stores, 1.3);
    const shoot = async () =>
      comparable(await (await page.$('[data-stage]'))!.screenshot({ captureBeyondViewport: false }));
    const paused = await shoot();
    // At rate 0 the video counts as playing but stays at its moment, so both shots show the same
    // frame. It has to be set before Play is pressed.
    await page.$eval('video', (video) => Object.assign(video, { playbackRate: 0 }));
    await click(page, 'Play');
    // Without a graphics card, a canvas takes the place of the filters while the stage plays.
    await page.waitForSelector('[data-stage]:not(:has(canvas[hidden]))');
    const difference = meanDifference(await shoot(), paused);
    if (SHEET) console.log(`playing: differs by ${difference.toFixed(2)}`);
    expect(difference).toBeLessThanOrEqual(4);
  },
);
