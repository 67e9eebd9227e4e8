import { mkdir, readFile, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { partPathFor, renderDestination } from '../../shared/job/outputPaths.ts';
import { parseRenderJob } from '../../shared/job/parseRenderJob.ts';
import { OVERLAY_MANIFEST_FILE, type OverlayManifest } from '../../shared/records/overlays.ts';
import type { RenderJob, StreetJob } from '../../shared/records/renderJob.ts';
import { backdropLayer } from '../compose/backdrop.ts';
import { OUTPUT_SIZES, SOUND_RATE } from '../compose/encoding.ts';
import { framedFrames } from '../compose/framedFrames.ts';
import { perSecond } from '../compose/frameRate.ts';
import { frameRuns } from '../compose/frameRuns.ts';
import { checkOutput, joinOutput } from '../compose/joinOutput.ts';
import { type Layer, layersOf } from '../compose/layers.ts';
import { makePicture } from '../compose/makePicture.ts';
import { makeSound } from '../compose/makeSound.ts';
import { partsOf } from '../compose/parts.ts';
import { partsAtOnce } from '../compose/partsAtOnce.ts';
import { type RenderPlan, readPlan } from '../compose/renderPlan.ts';
import { together } from '../compose/together.ts';
import { createClickMixer, readTaps } from '../compose/typingClicks.ts';
import { createFfmpeg } from '../ffmpeg/ffmpeg.ts';
import { type Pass, type PassContext, PassError } from '../protocol/pass.ts';

type Job = RenderJob | StreetJob;

interface Drawn {
  layers: Layer[];
  /** When a typing title shows its next character, in output seconds. */
  clicks: number[];
}

async function drawnLayers(job: Job, plan: RenderPlan, frames: number, folder: string): Promise<Drawn> {
  const manifest: OverlayManifest = JSON.parse(await readFile(join(folder, OVERLAY_MANIFEST_FILE), 'utf8'));
  const [output] = manifest.outputs;
  if (!output) throw new PassError('composite', 'The captions and titles of this export were not drawn.');
  const blending = {
    title: job.title.blend === 'difference',
    captions: job.captions.blend === 'difference',
  };
  const { captions, pictureLook } = job;
  const backdrop = pictureLook && captions.enabled !== false ? pictureLook.backdrop : null;
  const layers = await Promise.all([
    backdrop ? backdropLayer(backdrop, captions.position.cy, { frames, folder }) : [],
    layersOf(output, { fps: perSecond(plan.rate), frames, blending, folder }),
  ]);
  const clicks = Array.isArray(output.title) ? output.title.map(({ start }) => start) : [];
  return { layers: layers.flat(), clicks };
}

const clickSounds = async (clicks: readonly number[], engineHome: string) =>
  clicks.length > 0
    ? createClickMixer(
        await readTaps(engineHome),
        clicks.map((sec) => Math.round(sec * SOUND_RATE)),
      )
    : () => {};

/** The second pass of an export: the finished video, with everything burned in. */
export const composite: Pass = async (context: PassContext) => {
  const { emit, workFolder: folder, signal, engineHome, budget, timer } = context;
  const ffmpeg = createFfmpeg(context);
  emit.stage('composite', 0.88, 'putting the video together');
  const job = parseRenderJob({ ...context.job, api: { baseUrl: '' } });
  const windows = process.platform === 'win32';
  const destination = renderDestination(job, windows);
  const partial = partPathFor(destination, windows);

  const plan = await readPlan(folder);
  const { sources, stretches, rate } = plan;
  const fps = perSecond(rate);
  const runs = frameRuns(stretches, rate);
  const slowZoom = job.mode === 'edit' && job.slowZoom;
  const crops = framedFrames(runs, sources, rate, slowZoom);
  const frames = crops.length;
  const size = OUTPUT_SIZES[job.resolution];
  const { layers, clicks } = await drawnLayers(job, plan, frames, folder);
  const atOnce = partsAtOnce(budget, size);
  const parts = partsOf(runs, crops, { atOnce, fps });
  timer.stat('picture', { parts: parts.length, atOnce });

  const overlay = await clickSounds(clicks, engineHome);
  const sound = join(folder, 'sound.m4a');
  const onProgress = (done: number): void => {
    const part = done / frames;
    emit.stage('composite', 0.88 + 0.11 * part, `making the video: ${Math.floor(part * 100)} %`);
  };
  const { pictureLook: look, bitrate, music } = job;
  const samples = Math.round((frames / fps) * SOUND_RATE);
  const [picture] = await together([
    (stop) =>
      makePicture({
        ...{ plan, parts, layers, look, size, bitrate, atOnce, folder, ffmpeg },
        ...{ signal: stop, onProgress },
      }),
    (stop) => makeSound({ sources, stretches, samples, music, overlay, output: sound, ffmpeg, signal: stop }),
  ]);

  try {
    emit.stage('render', 0.99, 'saving the video');
    // The default folder may have been deleted since the job was made.
    await mkdir(dirname(partial), { recursive: true });
    await joinOutput(picture, sound, partial, { rate, folder, ffmpeg });
    await checkOutput(partial, frames, rate, ffmpeg);
    signal.throwIfAborted();
    await rename(partial, destination);
  } catch (error) {
    await rm(partial, { force: true });
    throw error;
  }
  emit.stage('done', 1, 'the video is ready');
  return { outputs: [destination] };
};
