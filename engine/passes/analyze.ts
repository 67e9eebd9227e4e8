/*
 * Prepares an export by settling what plays, for how long and with which title, then leaves two
 * results in the work folder: the render plan and the overlay request. Data runs one way: the
 * probed sources give the cut list, the cut list gives framing and frame count, and these give the
 * request its length and words. Failures on the way, from the probing to the writing of the plan,
 * leave through one handler that knows the job's inputs.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { recordingChanges } from '../../shared/caption/phrases.ts';
import { withMark } from '../../shared/caption/punctuation.ts';
import { renderDestination } from '../../shared/job/outputPaths.ts';
import { parseRenderJob } from '../../shared/job/parseRenderJob.ts';
import { titleAtIntensity } from '../../shared/looks/titleAtIntensity.ts';
import { OVERLAY_REQUEST_FILE } from '../../shared/records/overlays.ts';
import type { RenderJob, RenderWord, StreetJob } from '../../shared/records/renderJob.ts';
import { writeTitle } from '../../shared/titles/writeTitle.ts';
import { voiceEnvelope } from '../compose/audio/voiceEnvelope.ts';
import { overlayRequest } from '../compose/layers/overlayRequest.ts';
import { cachedOnDisk } from '../compose/plan/cachedOnDisk.ts';
import { checkDestination } from '../compose/plan/checkDestination.ts';
import { clipWords, writesTitle } from '../compose/plan/clipWords.ts';
import {
  type CutList,
  clipCutList,
  clipWindow,
  streetCutList,
  untightenedEnd,
} from '../compose/plan/cutList.ts';
import { outputRate, perSecond } from '../compose/plan/frameRate.ts';
import { frameCount } from '../compose/plan/frameRuns.ts';
import { findGraphOption } from '../compose/plan/graphOption.ts';
import { probeMusic } from '../compose/plan/probeMusic.ts';
import { type ProbedSource, probeSource } from '../compose/plan/probeSource.ts';
import { type RenderPlan, writePlan } from '../compose/plan/renderPlan.ts';
import { frameSources } from '../compose/plan/sourceFraming.ts';
import { ENDS_EARLY, renderFailure } from '../compose/renderFailure.ts';
import { idleCores } from '../compose/video/partsAtOnce.ts';
import { createFfmpeg, type Ffmpeg } from '../ffmpeg/ffmpeg.ts';
import { type Pass, type PassContext, PassError } from '../protocol/pass.ts';

const inputsOf = (job: RenderJob | StreetJob): readonly string[] =>
  job.mode === 'street' ? job.inputs : [job.input];

/** At a clip's end it may be what is missing of a truncated file. Tighten cuts it out, and the rest looks whole. */
const LONG_SILENCE_SEC = 2;

/**
 * Decides which stretches play. A street job brings its own segments and needs neither words nor a
 * probe; a clip job has one source, whose words and window are worked out first, because the cut
 * list is made from both.
 */
async function cutList(
  job: RenderJob | StreetJob,
  sources: ProbedSource[],
  ffmpeg: Ffmpeg,
  context: PassContext,
): Promise<CutList> {
  if (job.mode === 'street') {
    if (job.segments.length === 0) throw new PassError('assemble', 'street: nothing to assemble');
    return streetCutList(job);
  }
  const [source] = sources as [ProbedSource];
  const words = await clipWords(job, source, ffmpeg, context);
  const window = clipWindow(job, source.media.durationSec);
  const list = clipCutList(job, words, window);
  if (list.stretches.length === 0)
    throw new PassError('analyze', 'Nothing is left to export: every part of this clip is cut out.');
  // The last stretch is compared with the end the clip would have untightened. If that is 60 s and
  // the last stretch ends at 57.5, the 2.5 s between exceed the limit, and the file must prove
  // that it holds something from 59 to 60.
  const endSec = untightenedEnd(job, window);
  const silentSec = endSec - Math.max(...list.stretches.map(({ end }) => end));
  const isThere = () => ffmpeg.holdsAny(source.path, source.media, { start: endSec - 1, end: endSec });
  // The length is tested first, so that a clip without a long silent end costs no look into the
  // file. The end is part of the cache key, since the answer holds for that moment only.
  if (
    silentSec > LONG_SILENCE_SEC &&
    !(await cachedOnDisk(context.cacheFolder, source.path, ['reaches', endSec], isThere))
  )
    throw new PassError('analyze', ENDS_EARLY);
  return list;
}

/** The user's own title, or one from what is said; where nothing makes one, what the user wrote for all videos. */
const titleText = (job: RenderJob | StreetJob, words: readonly RenderWord[]): string =>
  (writesTitle(job) && titleAtIntensity(writeTitle(words.map(withMark)), job.title.intensity)) ||
  job.title.text;

async function planExport(
  context: PassContext,
  ffmpeg: Ffmpeg,
  job: RenderJob | StreetJob,
): Promise<Omit<RenderPlan, 'graphOption'>> {
  const { emit, workFolder, cacheFolder, timer } = context;
  const destination = renderDestination(job, process.platform === 'win32');
  await checkDestination(destination);
  // The music comes first in the list, so that the rest lines up with the job's inputs in their
  // order.
  const [music, ...probed] = await Promise.all([
    probeMusic(job.music, ffmpeg, cacheFolder),
    ...inputsOf(job).map((path) => probeSource(path, ffmpeg, cacheFolder)),
  ]);
  for (const { media } of probed)
    timer.stat('source', { decode: media.video.codec, sampled_fps: perSecond(media.video.averageRate) });

  const cuts = await cutList(job, probed, ffmpeg, context);
  const sources = await frameSources(job, probed, cuts, ffmpeg, context);
  const rate = outputRate(
    sources.map(({ media }) => media.video),
    job.fps,
  );
  // Stretches may exist and still add up to less than one frame, which the check in `cutList`
  // can't see.
  const frames = frameCount(cuts.stretches, rate);
  if (frames === 0)
    throw new PassError('analyze', 'Nothing is left to export: what remains is shorter than one frame.');
  // Started here without waiting, so that it runs beside the title and the captions; the return
  // below collects it.
  const idle = idleCores();

  if (writesTitle(job)) emit.stage('title', 0.81, 'writing the title');
  const title = titleText(job, cuts.words);
  emit.stage('captions', 0.82, 'placing the captions');
  // Captions count as on unless they are switched off explicitly. Without them, or without words,
  // the envelope isn't computed and the request carries null.
  const needsSound = job.captions.enabled !== false && cuts.words.length > 0;
  // The length comes from whole frames and not from the stretches, so that the layers match the
  // picture: 100 frames at 25 fps are 4 s.
  const request = overlayRequest(job, {
    input: job.input,
    destination,
    fps: perSecond(rate),
    durationSec: frames / perSecond(rate),
    words: cuts.words,
    heard: !job.words,
    breaksSec: recordingChanges(cuts.stretches, ({ source }) => source),
    envelope: needsSound ? await voiceEnvelope(sources, cuts.stretches, ffmpeg, cacheFolder) : null,
    title,
  });
  await writeFile(join(workFolder, OVERLAY_REQUEST_FILE), JSON.stringify(request));
  return { sources, stretches: cuts.stretches, rate, music, idleCores: await idle };
}

/**
 * The first pass of an export. It encodes nothing.
 * 1. Checks the destination, and probes the sources and the music.
 * 2. Transcribes the clip if the job brings no words, and works out which stretches play.
 * 3. Frames each source that the job brings no framing for.
 * 4. Writes the plan for `composite`, and the request for the layers that the host draws in between.
 */
export const analyze: Pass = async (context) => {
  context.emit.stage('probe', 0.01, 'reading the video');
  // Passes never see who pays for the run.
  const job = parseRenderJob({ ...context.job, api: { baseUrl: '' } });
  // A clip job that doesn't ask for the cache gets null, which replaces the context's folder for
  // everything that `planExport` calls.
  const cacheFolder = job.mode === 'street' || job.cache ? context.cacheFolder : null;
  // The job is parsed before this block because the handler needs its inputs to describe a
  // failure.
  try {
    const ffmpeg = createFfmpeg(context);
    // The graph option doesn't depend on the plan, so both are worked out at once. The plan is
    // written only when both have succeeded.
    const [plan, graphOption] = await Promise.all([
      planExport({ ...context, cacheFolder }, ffmpeg, job),
      findGraphOption(ffmpeg),
    ]);
    await writePlan(context.workFolder, { ...plan, graphOption });
  } catch (error) {
    throw renderFailure(error, 'analyze', inputsOf(job));
  }
  context.emit.stage('analyze', 0.87, 'the plan is ready');
  return { outputs: [] };
};
