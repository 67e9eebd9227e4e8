import { writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { renderDestination } from '../../shared/job/outputPaths.ts';
import { parseRenderJob } from '../../shared/job/parseRenderJob.ts';
import { OVERLAY_REQUEST_FILE } from '../../shared/records/overlays.ts';
import type { RenderJob, RenderWord, StreetJob } from '../../shared/records/renderJob.ts';
import { type CutList, clipCutList, clipWindow, streetCutList } from '../compose/cutList.ts';
import { outputRate, perSecond } from '../compose/frameRate.ts';
import { frameCount } from '../compose/frameRuns.ts';
import { overlayRequest } from '../compose/overlayRequest.ts';
import { type PlanSource, writePlan } from '../compose/renderPlan.ts';
import { sourceFraming } from '../compose/sourceFraming.ts';
import { voiceEnvelope } from '../compose/voiceEnvelope.ts';
import { createFfmpeg, type Ffmpeg } from '../ffmpeg/ffmpeg.ts';
import { type Pass, type PassContext, PassError } from '../protocol/pass.ts';
import { transcribe } from '../speech/transcribe.ts';
import { writeTitle } from '../titles/writeTitle.ts';

type Probed = Omit<PlanSource, 'framing' | 'framingFromSec'>;

async function probeSource(path: string, ffmpeg: Ffmpeg): Promise<Probed> {
  const media = await ffmpeg.probe(path).catch((error: unknown) => {
    throw new PassError('probe', `"${basename(path)}" has no readable video. Is the file still there?`, {
      cause: error,
    });
  });
  if (!media.video)
    throw new PassError('probe', `"${basename(path)}" has no readable video: it holds no picture.`);
  return { path, media: { ...media, video: media.video } };
}

const writesTitle = ({ title }: RenderJob | StreetJob): boolean => title.enabled && title.mode !== 'user';

/** The clip's words in clip seconds: the job's, else what is heard, when captions, cuts or the title need them. */
async function clipWords(
  job: RenderJob,
  source: Probed,
  ffmpeg: Ffmpeg,
  context: PassContext,
): Promise<readonly RenderWord[]> {
  if (job.words) return job.words;
  const { audio } = source.media;
  const captioned = job.captions.enabled !== false;
  if (!audio || (!captioned && job.tighten === 'off' && !writesTitle(job))) return [];
  const { signal, budget, workFolder, emit } = context;
  const window = clipWindow(job, source.media.durationSec);
  emit.stage('transcribe', 0.05, 'listening to the words');
  const words = await transcribe(
    { path: source.path, stream: audio.index, span: window },
    {
      ffmpeg,
      signal,
      threads: budget.threads,
      workFolder,
      onProgress: (heard) => emit.stage('transcribe', 0.05 + 0.55 * heard, 'listening to the words'),
    },
  );
  return words.map((word) => ({ ...word, start: word.start - window.start, end: word.end - window.start }));
}

async function cutList(
  job: RenderJob | StreetJob,
  sources: Probed[],
  ffmpeg: Ffmpeg,
  context: PassContext,
): Promise<CutList> {
  if (job.mode === 'street') {
    if (job.segments.length === 0) throw new PassError('assemble', 'street: nothing to assemble');
    return streetCutList(job);
  }
  const [source] = sources as [Probed];
  const words = await clipWords(job, source, ffmpeg, context);
  const list = clipCutList(job, words, clipWindow(job, source.media.durationSec));
  if (list.stretches.length === 0)
    throw new PassError('analyze', 'Nothing is left to export: every part of this clip is cut out.');
  return list;
}

/** Each source with its framing: what the job brings, else what its faces ask for. */
async function frameSources(
  job: RenderJob | StreetJob,
  sources: Probed[],
  { stretches }: CutList,
  ffmpeg: Ffmpeg,
  context: PassContext,
): Promise<PlanSource[]> {
  const street = job.mode === 'street';
  const brought = street ? job.reframeTimelines : [job.reframeTimeline];
  const by = street || (job.reframe && job.speakerTracking) ? 'faces' : job.reframe ? 'centre' : 'nothing';
  const framed: PlanSource[] = [];
  for (const [index, source] of sources.entries()) {
    const given = brought[index];
    if (given) {
      const framingFromSec = street ? 0 : clipWindow(job, source.media.durationSec).start;
      framed.push({ ...source, framing: given, framingFromSec });
      continue;
    }
    const onProgress = (done: number): void =>
      context.emit.stage('reframe', 0.6 + (0.2 * (index + done)) / sources.length, 'framing the picture');
    onProgress(0);
    const plays = stretches.filter((stretch) => stretch.source === index);
    const options = { ffmpeg, threads: context.budget.threads, onProgress };
    framed.push({ ...source, framing: await sourceFraming(source, plays, by, options), framingFromSec: 0 });
  }
  return framed;
}

/** The user's own title, or one from what is said; the look's sample text only where nothing is. */
const titleText = (job: RenderJob | StreetJob, words: readonly RenderWord[]): string =>
  (writesTitle(job) && writeTitle(words, job.title.intensity)) || job.title.text;

/** The first pass of an export: decides what plays, how it is framed, and what is drawn over it. */
export const analyze: Pass = async (context) => {
  const { emit, workFolder, timer } = context;
  const ffmpeg = createFfmpeg(context);
  emit.stage('probe', 0.01, 'reading the video');
  // Passes never see who pays for the run.
  const job = parseRenderJob({ ...context.job, api: { baseUrl: '' } });
  const paths = job.mode === 'street' ? job.inputs : [job.input];
  const probed = await Promise.all(paths.map((path) => probeSource(path, ffmpeg)));
  for (const { media } of probed)
    timer.stat('source', { decode: media.video.codec, sampled_fps: perSecond(media.video.averageRate) });

  const cuts = await cutList(job, probed, ffmpeg, context);
  const sources = await frameSources(job, probed, cuts, ffmpeg, context);
  const rate = outputRate(
    sources.map(({ media }) => media.video),
    job.fps,
  );
  const frames = frameCount(cuts.stretches, rate);
  if (frames === 0)
    throw new PassError('analyze', 'Nothing is left to export: what remains is shorter than one frame.');
  await writePlan(workFolder, { sources, stretches: cuts.stretches, rate });

  if (writesTitle(job)) emit.stage('title', 0.81, 'writing the title');
  const title = titleText(job, cuts.words);
  emit.stage('captions', 0.82, 'placing the captions');
  const needsSound = job.captions.enabled !== false && cuts.words.length > 0;
  const request = overlayRequest(job, {
    input: job.input,
    destination: renderDestination(job, process.platform === 'win32'),
    fps: perSecond(rate),
    durationSec: frames / perSecond(rate),
    words: cuts.words,
    heard: !job.words,
    envelope: needsSound ? await voiceEnvelope(sources, cuts.stretches, ffmpeg) : null,
    title,
  });
  await writeFile(join(workFolder, OVERLAY_REQUEST_FILE), JSON.stringify(request));
  emit.stage('analyze', 0.87, 'the plan is ready');
  return { outputs: [] };
};
