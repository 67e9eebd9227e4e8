import { execFileSync } from 'node:child_process';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { renderOverlays } from '../../main/overlayRender/renderOverlays.ts';
import { caption0, title0 } from '../../shared/looks/defaultLooks.ts';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import type { CaptionLook, TextLook, TitleLook } from '../../shared/records/looks.ts';
import type { OverlayLayer } from '../../shared/records/overlays.ts';
import { launchApp } from '../drivers/app.ts';
import { startBackend } from '../drivers/backend.ts';
import { type OverlayDesk, openOverlayDesk } from '../drivers/overlayDesk.ts';
import { renderJobOf } from '../drivers/renderJobOf.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const WORDS = ['people', 'yesterday', 'money'];
const PLAIN: Partial<TextLook> = {
  ...{ textHex: '#ffffff', bgOn: true, bgHex: '#102040', bgOpacity: 1, strokeOn: false },
  ...{ size: 110, emojiOn: false, emphasisOn: false, accentOn: false },
  shadow: 'none',
};
const captions: CaptionLook = { ...caption0(), ...PLAIN, karaoke: false, anim: 'none', wordsPerCaption: 1 };
const title: TitleLook = { ...title0(), ...PLAIN, enabled: true, mode: 'user', text: 'Three words' };

interface Reference {
  name: string;
  pixels: Buffer;
  /** The frame's first row in it. */
  top: number;
}

let desk: OverlayDesk;
let words: Reference[];
let titles: Reference[];

/** What each word looks like when it is burned in. */
beforeAll(async () => {
  desk = await openOverlayDesk();
  const phrases = WORDS.map((text, at) => {
    const span = { start: 1 + at, end: 2 + at };
    return { text, ...span, words: [{ text, ...span }] };
  });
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
  words = await Promise.all(
    drawn.captions.map((layer, at) => reference(WORDS[at]!, layer, drawn.captionBand!.y)),
  );
  titles = [await reference(title.text, drawn.title as OverlayLayer, 0)];
});
afterAll(() => desk?.close());

/** Which of the texts stands in a frame, or nothing. */
function readText(frame: Buffer, texts: readonly Reference[]): string | undefined {
  return texts.find(({ pixels, top }) => {
    let [opaque, different] = [0, 0];
    for (let at = 0; at < pixels.length / 4; at++) {
      if (pixels[at * 4 + 3] !== 255) continue;
      opaque++;
      const shown = frame[(top * 1080 + at) * 3]!;
      if (Math.abs(shown - pixels[at * 4]!) > 60) different++;
    }
    return different / opaque < 0.03;
  })?.name;
}

const frameAt = (path: string, sec: number): Buffer =>
  execFileSync(
    'ffmpeg',
    [
      '-v',
      'error',
      '-ss',
      String(sec),
      '-i',
      path,
      '-frames:v',
      '1',
      '-f',
      'rawvideo',
      '-pix_fmt',
      'rgb24',
      '-',
    ],
    { maxBuffer: 2 ** 24 },
  );

test('an export burns in what is said when it is said, and is paid once', async () => {
  const backend = await startBackend();
  try {
    const person = await backend.person();
    const { jobId } = (await person.ask('/api/jobs/start', { mode: 'edit', durationSec: 4 })).body;
    const footage = await spokenFootage({ width: 640, height: 360, frameRate: 25, sentences: WORDS });
    await using app = await launchApp();
    await app.page.waitForFunction(() => 'lumvex' in window);
    const outputDir = await app.page.evaluate(() => window.lumvex.outputDir());
    const job = renderJobOf({
      ...{
        input: footage.path,
        outputDir,
        outputPath: `${outputDir}/words.mp4`,
        captions,
        title,
        tighten: 'off',
      },
      api: { baseUrl: backend.origin, sessionToken: person.credential, jobId },
    });
    const end = await app.page.evaluate(async (wanted) => {
      const ended = new Promise<EngineEvent>((resolve) => {
        window.lumvex.onProgress((event) => {
          if (event.type === 'error' || (event.type === 'done' && event.timing?.pass !== 'analyze'))
            resolve(event);
        });
      });
      await window.lumvex.startRender(wanted);
      return ended;
    }, job);
    expect(end).toMatchObject({ type: 'done', outputs: [job.outputPath] });

    const path = job.outputPath!;
    const entries = 'stream=codec_name,width,height,duration';
    const { streams } = JSON.parse(
      execFileSync('ffprobe', ['-v', 'error', '-show_entries', entries, '-of', 'json', path], {
        encoding: 'utf8',
      }),
    );
    expect(streams).toMatchObject([{ codec_name: 'h264', width: 1080, height: 1920 }, { codec_name: 'aac' }]);
    for (const { duration } of streams) expect(Math.abs(duration - footage.durationSec)).toBeLessThan(0.05);

    const seen = footage.speech.map(({ start, end }) => frameAt(path, (start + end) / 2));
    expect(seen.map((frame) => readText(frame, words))).toEqual(WORDS);
    expect(seen.map((frame) => readText(frame, titles))).toEqual(WORDS.map(() => title.text));
    expect(readText(frameAt(path, 0), words)).toBeUndefined();
    expect((await person.ask(`/api/jobs/${jobId}/fail`, {})).body.refunded).toBe(0);
  } finally {
    await backend.remove();
  }
});
