/*
 * Turns a job and its plan into one video file at the destination. The number of frames is settled
 * first, and the layers, the parts, the progress and the sound all take their length from it. The
 * layers are listed before encoding starts, since they also tell when a typing title clicks.
 * Picture and sound then run side by side under one signal, and the result gets its final name by
 * a rename at the very end.
 */
import { readFile, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { PLANNED_PCT } from '../../shared/job/exportShare.ts';
import { partPathFor, renderDestination } from '../../shared/job/outputPaths.ts';
import { parseRenderJob } from '../../shared/job/parseRenderJob.ts';
import type { TextLook } from '../../shared/records/looks.ts';
import { OVERLAY_MANIFEST_FILE, type OverlayManifest } from '../../shared/records/overlays.ts';
import type { RenderJob, StreetJob } from '../../shared/records/renderJob.ts';
import { encodeAudio } from '../compose/audio/encodeAudio.ts';
import { createClickMixer, readTaps } from '../compose/audio/typingClicks.ts';
import { OUTPUT_SIZES, SOUND_RATE } from '../compose/encoding.ts';
import { joinOutput } from '../compose/joinOutput.ts';
import { type Layer, layersOf } from '../compose/layers/layers.ts';
import { perSecond } from '../compose/plan/frameRate.ts';
import { frameRuns } from '../compose/plan/frameRuns.ts';
import { type RenderPlan, readPlan } from '../compose/plan/renderPlan.ts';
import { renderFailure } from '../compose/renderFailure.ts';
import { together } from '../compose/together.ts';
import { backdropLayer } from '../compose/video/backdrop.ts';
import { encodeVideo } from '../compose/video/encodeVideo.ts';
import { framedFrames } from '../compose/video/framedFrames.ts';
import { partsOf } from '../compose/video/parts.ts';
import { encodersFor } from '../compose/video/partsAtOnce.ts';
import { createFfmpeg } from '../ffmpeg/ffmpeg.ts';
import { type Pass, type PassContext, PassError } from '../protocol/pass.ts';

type Job = RenderJob | StreetJob;

interface Drawn {
  layers: Layer[];
  /** When a typing title shows its next character, in output seconds. */
  clicks: number[];
}

/**
 * Lists the layers from the bottom up: a reveal, the band, then the rest. A manifest without an
 * output ends the pass with a PassError, so no video is made that silently lacks its texts.
 */
async function drawnLayers(job: Job, plan: RenderPlan, frames: number, folder: string): Promise<Drawn> {
  const manifest: OverlayManifest = JSON.parse(await readFile(join(folder, OVERLAY_MANIFEST_FILE), 'utf8'));
  const [output] = manifest.outputs;
  if (!output) throw new PassError('composite', 'The captions and titles of this export were not drawn.');
  const { title, streetTitle, captions, pictureLook } = job;
  const inverts = ({ blend }: TextLook): boolean => blend === 'difference';
  // A job without a street title, or one whose street title has no style, goes by the look of the
  // title here.
  const inverting = {
    title: inverts(title),
    streetTitle: inverts(streetTitle?.style ?? title),
    captions: inverts(captions),
  };
  // Captions count as on unless `enabled` is exactly false, so a job that leaves it out still gets
  // its band.
  const backdrop = pictureLook && captions.enabled !== false ? pictureLook.backdrop : null;
  const [band, pictures] = await Promise.all([
    backdrop ? backdropLayer(backdrop, captions.position.cy, { frames, folder }) : [],
    layersOf(output, { fps: perSecond(plan.rate), frames, inverting, folder }),
  ]);
  // A typed title is an array, and the start of each entry becomes a click. Any other title stays
  // silent.
  const clicks = Array.isArray(output.title) ? output.title.map(({ start }) => start) : [];
  const isReveal = ({ name }: Layer): boolean => name === 'reveal';
  // The band darkens a revealed picture as it does the video, and nothing that is written.
  const layers = [...pictures.filter(isReveal), ...band, ...pictures.filter((layer) => !isReveal(layer))];
  return { layers, clicks };
}

/**
 * Converts the clicks from seconds to sample positions, the unit the mixer counts in. Without
 * clicks it gives a function that does nothing, and the taps are not read from disk.
 */
const clickSounds = async (clicks: readonly number[], engineHome: string) =>
  clicks.length > 0
    ? createClickMixer(
        await readTaps(engineHome),
        clicks.map((sec) => Math.round(sec * SOUND_RATE)),
      )
    : () => {};

/** The finished video, with everything burned in, as a file beside its destination. */
async function composeVideo(
  job: Job,
  plan: RenderPlan,
  partial: string,
  context: PassContext,
): Promise<void> {
  const { emit, workFolder: folder, engineHome, budget, timer } = context;
  const ffmpeg = createFfmpeg(context);
  const { sources, stretches, rate, music } = plan;
  const fps = perSecond(rate);
  const runs = frameRuns(stretches, rate);
  // Holds one entry per output frame, so its length is the frame count. The slow zoom needs edit
  // mode; for a street job the condition is false.
  const crops = framedFrames(runs, sources, rate, job.mode === 'edit' && job.slowZoom);
  const frames = crops.length;
  const size = OUTPUT_SIZES[job.resolution];
  const { layers, clicks } = await drawnLayers(job, plan, frames, folder);
  const encoders = encodersFor(budget, size, plan.idleCores);
  const parts = partsOf(runs, crops, { atOnce: encoders.most, fps }).map((part) => ({
    ...part,
    path: join(folder, `part-${part.at}.mp4`),
  }));
  timer.stat('picture', { parts: parts.length, atOnce: encoders.first });

  // Starts below zero so that 0 % is reported too.
  let told = -1;
  // Sends one message per percent, however many frames fall into it: of 1000 frames, numbers 10 to
  // 19 all give 1. At 50 % the stage stands 0.055 above PLANNED_PCT, at 100 % it stands 0.11
  // above.
  const onProgress = (made: number): void => {
    const percent = Math.floor((made / frames) * 100);
    if (percent === told) return;
    told = percent;
    emit.stage('composite', PLANNED_PCT + 0.0011 * percent, `making the video: ${percent} %`);
  };
  const { pictureLook: look, bitrate } = job;
  const overlay = await clickSounds(clicks, engineHome);
  // Derived from the frame count so that the sound ends with the picture: 91 frames at 30 a second
  // make 3.033 s, times SOUND_RATE, rounded to a whole sample.
  const samples = Math.round((frames / fps) * SOUND_RATE);
  const sound = join(folder, 'sound.m4a');
  await together([
    async (signal) => {
      await encodeVideo({
        ...{ plan, parts, layers, look, size, bitrate },
        ...{ encoders, folder, ffmpeg, signal, onProgress },
      });
      emit.stage('render', 0.99, 'saving the video');
    },
    async (signal) => {
      // The sound has to be a finished file before the join takes it. The join is given the same
      // parts that the other task may still be encoding.
      await encodeAudio({ sources, stretches, samples, music, overlay, output: sound, ffmpeg, signal });
      await joinOutput(parts, sound, partial, { rate, ffmpeg, signal });
    },
  ]);
}

/**
 * The second pass of an export.
 * 1. Reads the plan of `analyze` and the manifest of the layers, of which the host may still be drawing captions.
 * 2. Encodes the picture in parts side by side, cut by frame number, and the sound separately, cut by sample.
 * 3. Joins them as they are made, without encoding again, checks the outcome, and renames it to its destination.
 */
export const composite: Pass = async (context) => {
  const { emit, workFolder, signal } = context;
  emit.stage('composite', PLANNED_PCT, 'putting the video together');
  const job = parseRenderJob({ ...context.job, api: { baseUrl: '' } });
  const windows = process.platform === 'win32';
  const destination = renderDestination(job, windows);
  const partial = partPathFor(destination, windows);
  // Read ahead of the `try`, because the failure branch needs the sources of the plan.
  const plan = await readPlan(workFolder);
  try {
    await composeVideo(job, plan, partial, context);
    // Without this, a cancel that arrives after the last step would still put the video in place.
    signal.throwIfAborted();
    await rename(partial, destination);
  } catch (error) {
    // With `force` a partial file that was never begun is no error, so the real cause is not
    // replaced by another.
    await rm(partial, { force: true });
    // The failure gets the paths of all inputs, the music included, to match the error against
    // them.
    const inputs = plan.sources.map(({ path }) => path);
    throw renderFailure(error, 'composite', job.music ? [...inputs, job.music.track] : inputs);
  }
  emit.stage('done', 1, 'the video is ready');
  return { outputs: [destination] };
};
