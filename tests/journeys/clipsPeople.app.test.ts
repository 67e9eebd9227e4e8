import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { useEditor } from '../../renderer/store/editor/useEditor.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { frameOf } from '../drivers/comparePictures.ts';
import { highlightOf } from '../drivers/records/highlightOf.ts';
import { zoomOf } from '../drivers/records/zoomOf.ts';
import { openRecording, savedRecord, storeRecord } from '../drivers/window/clipsWindow.ts';
import { click, pressKeys } from '../drivers/window/editorWindow.ts';
import { type ExportWindow, openExportWindow } from '../drivers/window/exportWindow.ts';
import { storeWith } from '../drivers/window/storeWith.ts';
import { lightIn, streetInterview } from '../fixtures/streetInterview.ts';

const LONG = { timeout: 600_000 };
const FPS = 30;
/** Where the two faces are, as fractions of the frame's width. */
const [LEFT, RIGHT] = [0.25, 0.75];

let desk: ExportWindow;
let recording: string;
const page = () => desk.app().page;

/** The middle of each box of a clip's framing. */
async function framedPlaces(id: string): Promise<number[]> {
  const [segment] = (await savedRecord(desk.app())).layouts?.[id]?.segments ?? [];
  return (segment?.regions ?? []).map(({ keyframes: [at] }) => at!.x + at!.w! / 2);
}

beforeAll(async () => {
  desk = await openExportWindow();
  recording = await streetInterview(desk.at('Two people.mp4'), {
    ...{ width: 960, height: 540, fps: FPS, lights: ['blue', 'red', 'green'] },
    lines: ['Tell me what you would do with a million.', 'I would buy a small house by the sea.'],
  });
}, LONG.timeout);
afterAll(() => desk?.[Symbol.asyncDispose]());

test(
  'two people side by side are framed apart, and a clip that nobody opened follows its speaker',
  LONG,
  async () => {
    const words = Array.from(
      { length: 20 },
      (_, i): TranscriptWord => ({ text: 'So', start: i / 2, end: i / 2 + 0.4, speaker: i < 10 ? 0 : 1 }),
    );
    const highlights = [highlightOf('a', 0, 4.5), highlightOf('b', 5.5, 10, { zooms: [zoomOf(6.5, 8.5)] })];
    const editor = await storeWith<typeof useEditor>(page(), 'setMode');
    await click(page(), 'Clips');
    await editor.evaluate((store) => store.setState({ resolution: '720p', bitrate: 'small' }));
    await storeRecord(page(), recording, { words, highlights });
    await openRecording(desk.app(), recording);

    await page().waitForSelector('[data-monitor] fieldset', LONG);
    await click(page(), 'Switch person');
    expect(await framedPlaces('a')).toEqual([expect.closeTo(RIGHT, 1)]);
    await pressKeys(page(), 'Control+z');
    await click(page(), 'Show 2 people');
    expect(await framedPlaces('a')).toEqual([expect.closeTo(LEFT, 1), expect.closeTo(RIGHT, 1)]);

    // Drops every framing that wasn't placed by hand.
    await (await page().waitForSelector('[aria-label="People in this video"] ::-p-text(2)'))!.click();
    await click(page(), 'Approve all 2');
    await desk.confirmExport();
    await page().waitForFunction(() => document.querySelectorAll('[data-export=done]').length === 2, LONG);
    const folder = await page().evaluate(() => window.lumvex.outputDir());
    const exported = (name: string) => frameOf(join(folder, `Two people-${name}.mp4`), FPS);
    const both = await exported('01-a');
    expect([both, both.subarray(both.length / 2)].map(lightIn)).toEqual(['blue', 'green']);
    expect(lightIn(await exported('02-b'))).toBe('green');
  },
);
