import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { probeSource } from '../../../engine/compose/plan/probeSource.ts';
import { createFfmpeg } from '../../../engine/ffmpeg/ffmpeg.ts';
import { builtFile } from '../../../engine/neural/builtFile.ts';
import { createPassTimer, type PassTiming } from '../../../engine/protocol/passTimer.ts';
import { scanVideo } from '../../../engine/scan/scanVideo.ts';
import { cropAt } from '../../../shared/framing/rectAt.ts';
import type { FaceSample, ReframeTimeline } from '../../../shared/records/framing.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { PreviewWord } from '../../../shared/records/words.ts';

/** Runs "reframe", "facescan" or "follow" in the built engine, and reads its result. */
export async function seeingPass<T = ReframeTimeline>(
  pass: string,
  job: object,
  env: NodeJS.ProcessEnv = {},
) {
  const folder = await mkdtemp(join(tmpdir(), 'lumvex-test-'));
  try {
    await writeFile(join(folder, 'job.json'), JSON.stringify({ mode: 'edit', ...job }));
    const args = ['--job', join(folder, 'job.json'), '--pass', pass, '--workdir', folder];
    const child = spawn(process.execPath, [builtFile('lumvex-engine/engine.mjs'), ...args], {
      env: { PATH: process.env.PATH, LUMVEX_THREADS: '2', ...env },
    });
    const [lines, stderr] = await Promise.all([text(child.stdout), text(child.stderr), once(child, 'close')]);
    const last = JSON.parse(lines.trim().split('\n').at(-1) || '{}');
    if (last.type !== 'done') throw new Error(`${last.message}\n${stderr}`);
    return {
      result: JSON.parse(await readFile(last.outputs[0], 'utf8')) as T,
      timing: last.timing as PassTiming,
      stderr,
    };
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** The scan of a whole file, in this process. */
export async function scanOf(path: string) {
  const ffmpeg = createFfmpeg({
    engineHome: '/nowhere',
    signal: new AbortController().signal,
    timer: createPassTimer('scan'),
  });
  const source = await probeSource(path, ffmpeg);
  return scanVideo(source, [{ start: 0, end: source.media.durationSec }], { ffmpeg, threads: 2 });
}

/** Three words a second through each speaker's turns; the speaker's index is the label. */
export const wordsOfTurns = (turns: readonly (readonly Span[])[], labelled: boolean): PreviewWord[] =>
  turns
    .flatMap((own, speaker) =>
      own.flatMap(({ start, end }) =>
        Array.from({ length: Math.round((end - start) * 3) }, (_, i) => ({
          ...{ word: 'word', start: start + i / 3, end: start + i / 3 + 0.28 },
          ...(labelled && { speaker }),
        })),
      ),
    )
    .sort((a, b) => a.start - b.start);

/** The crops that show at a time, in pixels. */
export const cropsAt = ({ segments }: ReframeTimeline, t: number) =>
  (segments.find(({ end }) => end > t) ?? segments.at(-1)!).crops.map((crop) => cropAt(crop, t));

/** Whether a face, in fractions of the frame, is in a crop with its eyes and mouth. */
export function isShown(timeline: ReframeTimeline, face: FaceSample): boolean {
  const [x, y, reach] = [face.x * timeline.width, face.y * timeline.height, face.h * timeline.height * 0.35];
  return cropsAt(timeline, face.t).some(
    (crop) =>
      x - reach >= crop.x &&
      x + reach <= crop.x + crop.w &&
      y - reach >= crop.y &&
      y + reach <= crop.y + crop.h,
  );
}

/** The share of a span's frames, at 30 a second, that pass. */
export function shareOfFrames(seconds: number, passes: (t: number) => boolean): number {
  const frames = Array.from({ length: Math.floor(seconds * 30) }, (_, frame) => (frame + 0.5) / 30);
  return frames.filter(passes).length / frames.length;
}
