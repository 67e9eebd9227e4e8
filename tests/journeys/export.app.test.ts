/*
 * Exports spoken footage as a paid job and checks which texts are burned into single frames of the
 * resulting MP4. The setup first renders each word and the title as reference pictures, in the
 * looks and frame size that the exports use. A shared helper runs each export and checks its
 * ending, payment, streams and length. The tests then take frames at moments worked out from the
 * speech spans and compare them with the references.
 */
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { renderOverlays } from '../../main/overlayRender/renderOverlays.ts';
import { caption0, title0 } from '../../shared/looks/defaultLooks.ts';
import type { CaptionLook, TextLook, TitleLook } from '../../shared/records/looks.ts';
import type { OverlayLayer } from '../../shared/records/overlays.ts';
import type { RenderJob } from '../../shared/records/renderJob.ts';
import { aboutVideo, UNTAGGED } from '../drivers/aboutVideo.ts';
import { type OverlayDesk, openOverlayDesk } from '../drivers/overlayDesk.ts';
import { openPaidRuns, type PaidRuns } from '../drivers/window/paidRuns.ts';
import type { SpokenSentence } from '../fixtures/speak.ts';
import { type Footage, spokenFootage } from '../fixtures/spokenFootage.ts';

const WORDS = ['people', 'yesterday', 'money'];
/**
 * Flat white text on an opaque box, without shadow or stroke, can be compared pixel by pixel
 * whatever the video beneath shows.
 */
const PLAIN: Partial<TextLook> = {
  ...{ textHex: '#ffffff', bgOn: true, bgHex: '#102040', bgOpacity: 1, strokeOn: false },
  ...{ size: 110, emojiOn: false, emphasisOn: false, accentOn: false },
  shadow: 'none',
};
/**
 * One word a caption, without karaoke or animation, so its picture is the same at whichever moment
 * a frame is taken.
 */
const captions: CaptionLook = { ...caption0(), ...PLAIN, karaoke: false, anim: 'none', wordsPerCaption: 1 };
const title: TitleLook = { ...title0(), ...PLAIN, enabled: true, mode: 'user', text: 'Three words' };

interface Reference {
  name: string;
  pixels: Buffer;
  /** The frame's first row in it. */
  top: number;
}

let desk: OverlayDesk;
let runs: PaidRuns;
let footage: Footage;
let words: Reference[];
let titles: Reference[];

/** What each word looks like when it is burned in. */
async function drawReferences(): Promise<void> {
  desk = await openOverlayDesk();
  const phrases = WORDS.map((text, at) => {
    const span = { start: 1 + at, end: 2 + at };
    return { text, ...span, words: [{ text, ...span }] };
  });
  // The width and height must be those of the export, as readText compares without scaling.
  const size = { playW: 1080, playH: 1920, fps: 25, durationSec: 9 };
  const out = { id: 'a', baseVideo: '', outputPath: '', ...size, caption: { style: captions, phrases } };
  const { outputs } = await renderOverlays(
    desk.pages,
    { outputs: [{ ...out, title: { style: title, text: title.text } }] },
    desk.folder,
  );
  const drawn = outputs[0]!;
  const reference = async (name: string, { png }: OverlayLayer, top: number): Promise<Reference> => ({
    ...{ name, top },
    pixels: await sharp(png).raw().toBuffer(),
  });
  // Caption layers cover just a band of the frame, so its y is kept as top; the title's layer
  // starts at row 0.
  words = await Promise.all(
    drawn.captions.map((layer, at) => reference(WORDS[at]!, layer, drawn.captionBand!.y)),
  );
  titles = [await reference(title.text, drawn.title as OverlayLayer, 0)];
}

beforeAll(async () => {
  // The third promise has no result to unpack: drawReferences fills desk, words and titles itself.
  [runs, footage] = await Promise.all([
    openPaidRuns(),
    spokenFootage({ width: 640, height: 360, frameRate: 10, sentences: WORDS }),
    drawReferences(),
  ]);
});
afterAll(() => Promise.all([desk?.close(), runs?.[Symbol.asyncDispose]()]));

/** Which of the texts stands in a frame, or nothing. */
function readText(frame: Buffer, texts: readonly Reference[]): string | undefined {
  return texts.find(({ pixels, top }) => {
    let [opaque, different] = [0, 0];
    for (let at = 0; at < pixels.length / 4; at++) {
      // Partly transparent pixels mix with the video beneath, so they say nothing about the text.
      if (pixels[at * 4 + 3] !== 255) continue;
      opaque++;
      // References have four bytes a pixel, frames three. With top 2, pixel 1081 lies at (2160 +
      // 1081) * 3 = 9723. Red alone tells white text, 255, from the box, 16.
      const shown = frame[(top * 1080 + at) * 3]!;
      if (Math.abs(shown - pixels[at * 4]!) > 60) different++;
    }
    // Up to 3% may differ, which leaves room for compression. Without opaque pixels this is 0 / 0,
    // NaN, and so no match.
    return different / opaque < 0.03;
  })?.name;
}

function frameAt(path: string, sec: number): Buffer {
  const frame = ['-frames:v', '1', '-f', 'rawvideo', '-pix_fmt', 'rgb24', '-'];
  const args = ['-v', 'error', '-ss', String(sec), '-threads', '1', '-i', path, ...frame];
  // A frame has 1080 * 1920 * 3 = 6,220,800 bytes, more than Node's default maxBuffer of 1 MiB, at
  // which the call would throw.
  return execFileSync('ffmpeg', args, { maxBuffer: 2 ** 24 });
}

/** Exports the footage from the page: an upright MP4 of this length, paid once. */
async function exported(name: string, change: Partial<RenderJob>, lengthSec: number): Promise<string> {
  const outputPath = join(runs.outputDir, name);
  const run = await runs.export({
    input: footage.path,
    outputPath,
    captions,
    title,
    tighten: 'off',
    ...change,
  });
  await run.reaches('its end');
  expect(await run.endings()).toMatchObject([{ type: 'done', outputs: [outputPath] }]);
  // A backend that is too busy to answer the engine is told by the host, after the video is done.
  await expect.poll(run.ledger).toBe('reserved: settled');
  const about = aboutVideo(outputPath);
  const streams = [{ codec_name: 'h264', width: 1080, height: 1920 }, { codec_name: 'aac' }];
  expect(about).toMatchObject({ ...UNTAGGED, streams });
  // Picture and sound are measured separately, so one that outlasts the other fails.
  for (const { duration } of about.streams) expect(Math.abs(duration - lengthSec)).toBeLessThan(0.05);
  return outputPath;
}

test('an export burns in what is said when it is said, and is paid once', async () => {
  const path = await exported('heard.mp4', {}, footage.durationSec);
  const seen = footage.speech.map(({ start, end }) => frameAt(path, (start + end) / 2));
  expect(seen.map((frame) => readText(frame, words))).toEqual(WORDS);
  expect(seen.map((frame) => readText(frame, titles))).toEqual(WORDS.map(() => title.text));
  // Nothing is said yet at second 0, so no caption may show.
  expect(readText(frameAt(path, 0), words)).toBeUndefined();
});

test('captions go with their words when one is cut and the others change places', async () => {
  const [first, second, third] = footage.speech as [SpokenSentence, SpokenSentence, SpokenSentence];
  const lengthOf = ({ start, end }: SpokenSentence): number => end - start;
  // The first piece holds the second and third words, but the cut removes all before the third.
  // What plays is the third word, then the first.
  const change = {
    ...{ words: footage.speech, speakerTracking: false },
    ...{
      pieces: [{ start: second.start, end: third.end }, first],
      cutSpans: [{ start: second.start, end: third.start }],
    },
  };
  const path = await exported('edited.mp4', change, lengthOf(third) + lengthOf(first));
  // If the third word lasted 0.8 s and the first 0.6 s, the middles would be 0.4 and 0.8 + 0.3 =
  // 1.1.
  const middles = [lengthOf(third) / 2, lengthOf(third) + lengthOf(first) / 2];
  expect(middles.map((sec) => readText(frameAt(path, sec), words))).toEqual([third.text, first.text]);
});
