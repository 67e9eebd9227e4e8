/*
 * Checks where crops land by filming a white square at a known place and finding it again in the
 * export. `marksIn` measures its centre in each frame, and the tests compute the same spot from
 * the crop that `cropAt` gives for that moment, then compare in pixels of a video 720 wide. The
 * last test doesn't draw at all: it stops after planning and reads the framing from the plan.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { cropAt } from '../../shared/framing/rectAt.ts';
import type { ReframeTimeline } from '../../shared/records/framing.ts';
import type { RenderJob } from '../../shared/records/renderJob.ts';
import { exportPasses } from '../../tests/drivers/passes/exportPasses.ts';
import { renderJobOf } from '../../tests/drivers/records/renderJobOf.ts';
import { spokenFootage } from '../../tests/fixtures/spokenFootage.ts';
import { readPlan } from '../compose/plan/renderPlan.ts';

const folder = mkdtempSync(join(tmpdir(), 'framing-'));
afterAll(() => rmSync(folder, { recursive: true }));

const ffmpeg = (args: string[]): Buffer =>
  execFileSync('ffmpeg', ['-v', 'error', '-nostdin', '-y', ...args], { maxBuffer: 2 ** 28 });

/** A white square of 12 pixels around this point, on black. */
const MARK = { x: 320, y: 180 };
/**
 * A quarter of the 720p output each way, which keeps the raw pixels few while averaging still
 * gives the centre in fractions of a pixel.
 */
const SMALL = { width: 180, height: 320 };

/** Where the white square stands in each frame, between two rows, in fractions of the frame's width. */
function marksIn(path: string, from = 0, to = SMALL.height): { x: number; y: number }[] {
  const size = SMALL.width * SMALL.height;
  const small = `scale=${SMALL.width}:${SMALL.height}:flags=area,format=gray`;
  const pixels = ffmpeg(['-i', path, '-an', '-vf', small, '-f', 'rawvideo', '-']);
  // Takes the average position of the light, weighted by brightness. A range without light divides
  // by zero and gives NaN, which no limit below accepts.
  return Array.from({ length: pixels.length / size }, (_, frame) => {
    let [weight, x, y] = [0, 0, 0];
    for (let at = from * SMALL.width; at < to * SMALL.width; at++) {
      // Grey values up to 40 count as black, so compression noise in the wide dark area can't pull
      // the centre away from the square.
      const light = Math.max(0, pixels[frame * size + at]! - 40);
      weight += light;
      // Half a pixel is added because a pixel's middle, not its left edge, is where its light
      // stands.
      x += light * ((at % SMALL.width) + 0.5);
      y += light * (Math.floor(at / SMALL.width) + 0.5);
    }
    // Height is divided by the width too, so both axes share one unit, and it counts from the
    // first row of the range, as a pane of a split needs.
    return { x: x / weight / SMALL.width, y: (y / weight - from) / SMALL.width };
  });
}

const single = { layout: 'single' as const };
/**
 * Times are seconds of the source, also within a segment. Crops of 202 by 360 are nearly 9:16, and
 * those of the split nearly 9:8, so that two stacked panes fill the frame.
 */
const timeline: ReframeTimeline = {
  version: 1,
  width: 640,
  height: 360,
  segments: [
    // Follows somebody slowly.
    {
      ...single,
      start: 0,
      end: 1,
      crops: [
        {
          track: 0,
          w: 202,
          h: 360,
          keyframes: [
            { t: 0, x: 200, y: 0 },
            { t: 1, x: 207, y: 0 },
          ],
        },
      ],
    },
    // Jumps, then punches in smoothly and holds.
    {
      ...single,
      ...{ start: 1, end: 2 },
      crops: [
        {
          ...{ track: 0, w: 202, h: 360 },
          keyframes: [
            { t: 1, x: 250, y: 0 },
            { t: 1.3, x: 250, y: 0 },
            { t: 1.6, x: 270, y: 90, w: 118, h: 210 },
            { t: 2, x: 270, y: 90, w: 118, h: 210 },
          ],
        },
      ],
    },
    {
      ...{ layout: 'split', start: 2, end: 3 },
      crops: [
        { track: 0, w: 320, h: 284, keyframes: [{ t: 2, x: 200, y: 20 }] },
        { track: 1, w: 160, h: 142, keyframes: [{ t: 2, x: 280, y: 100 }] },
      ],
    },
  ],
};

const input = join(folder, 'mark.mp4');
beforeAll(() => {
  // Starts 6 pixels before the mark on each axis, so the 12 pixel square has its centre exactly
  // there.
  const box = `drawbox=${MARK.x - 6}:${MARK.y - 6}:12:12:white:fill`;
  ffmpeg(['-f', 'lavfi', '-i', `color=black:s=640x360:r=30:d=3,format=yuv420p,${box}`, '-crf', '5', input]);
});

const job = (change: Partial<RenderJob>): RenderJob =>
  renderJobOf({
    ...{ input, outputPath: join(folder, 'out.mp4'), resolution: '720p', bitrate: 'high', tighten: 'off' },
    ...{ words: [{ text: 'Hello', start: 0, end: 0.5 }], ...change },
  });

test('crops follow, jump, zoom and split to the pixel', async () => {
  const { output } = await exportPasses(job({ reframeTimeline: timeline }));
  const whole = marksIn(output);
  // In a split the square is seen once in each pane, and one average over the whole frame would
  // fall between the two.
  const [top, bottom] = [marksIn(output, 0, SMALL.height / 2), marksIn(output, SMALL.height / 2)];
  const off = whole.flatMap((seen, frame) => {
    const t = frame / 30;
    // The small margin hands a time that rounding leaves a hair below a boundary to the next
    // segment. Frame 30, at 1 s, belongs to the second.
    const { crops } = timeline.segments.find((segment) => t < segment.end - 1e-6)!;
    const found = crops.length === 2 ? [top[frame]!, bottom[frame]!] : [seen];
    return crops.map((crop, pane) => {
      const { x, y, w } = cropAt(crop, t);
      // Crop pixels become fractions of the crop's width: at frame 0 the crop starts at 200, so x
      // is (320 - 200) / 202 = 0.594 and y is 180 / 202 = 0.891.
      const [wantedX, wantedY] = [(MARK.x - x) / w, (MARK.y - y) / w];
      // Takes the worse axis and scales it to pixels of the 720 wide output.
      return Math.max(Math.abs(found[pane]!.x - wantedX), Math.abs(found[pane]!.y - wantedY)) * 720;
    });
  });
  expect(whole).toHaveLength(90);
  expect(Math.max(...off)).toBeLessThan(2.5);
});

test('the slow zoom drifts closer while the crop follows, and starts over with the next speaker', async () => {
  const pan = (start: number, end: number, track: number, from: number, to: number) => {
    const keyframes = [
      { t: start, x: from, y: 0 },
      { t: end, x: to, y: 0 },
    ];
    return { ...single, start, end, crops: [{ track, w: 202, h: 360, keyframes }] };
  };
  // The tracks differ, which makes the second segment another speaker. It starts at 1.4 s, which
  // is frame 42.
  const segments = [pan(0, 1.4, 0, 140, 180), pan(1.4, 1.5, 1, 290, 290)];
  const trim = { start: 0, end: 1.5 };
  const { output } = await exportPasses(
    job({ trim, slowZoom: true, reframeTimeline: { ...timeline, segments } }),
  );
  const off = marksIn(output).map(({ x }, frame) => {
    const { start, crops } = segments[frame < 42 ? 0 : 1]!;
    const crop = cropAt(crops[0]!, frame / 30);
    // The zoom grows by 1.2 % a second from the segment's own start, reaching about 1.016 at frame
    // 41 and 1 again at frame 42.
    const zoom = 1 + 0.012 * (frame / 30 - start);
    // Zooming moves the mark away from the middle of the frame, so its distance from 0.5 is what
    // gets multiplied.
    return Math.abs(x - (0.5 + ((MARK.x - crop.x) / crop.w - 0.5) * zoom)) * 720;
  });
  expect(off).toHaveLength(45);
  // Without the zoom the square would be off by about 2.3 pixels at frame 41, so this limit
  // notices it.
  expect(Math.max(...off.slice(0, 42))).toBeLessThan(1);
  // A zoom that ran on past the change of speaker would shift the square by about 4 pixels here.
  expect(Math.max(...off.slice(42))).toBeLessThan(2.5);
});

test('without framing of its own a clip follows its people, unless it is told not to', async () => {
  const { path } = await spokenFootage({ width: 640, height: 360, seconds: 0.2, sound: false });
  const cropOf = async (change: Partial<RenderJob>) => {
    // `draw` rejects with the framing itself, which ends the export before any encoding and
    // carries the value out.
    const framed = exportPasses(job({ input: path, ...change }), {
      // The plan tells it; how crops reach the picture is tested above.
      draw: async (_, workFolder) => Promise.reject((await readPlan(workFolder)).sources[0]!.framing),
    });
    // Success is the unexpected outcome here, and the rejected value is the result.
    const { segments } = await framed.then(
      () => expect.unreachable(),
      (framing: ReframeTimeline) => framing,
    );
    const { x, w } = cropAt(segments[0]!.crops[0]!, 0);
    return { middle: Math.round(x + w / 2), w };
  };
  // Nobody talks, so the crop is on one of the four faces, or on the two that stand close together.
  const { middle } = await cropOf({});
  // The distance to the nearest of these places counts, so it doesn't matter which face is chosen.
  expect(Math.min(...[101, 240, 436, 497, 539].map((face) => Math.abs(middle - face)))).toBeLessThan(15);
  // Without tracking the crop stands in the middle of the 640 wide picture, and without reframing
  // it keeps the full width.
  expect(await cropOf({ speakerTracking: false })).toEqual({ middle: 320, w: 202 });
  expect(await cropOf({ reframe: false })).toEqual({ middle: 320, w: 640 });
});
