import { mergeSpans } from '../../../shared/cuts/spans.ts';
import { centreCropTimeline } from '../../../shared/framing/wholeShot.ts';
import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import type { RenderJob, StreetJob } from '../../../shared/records/renderJob.ts';
import type { Span } from '../../../shared/records/time.ts';
import { stillFraming } from '../../faces/stillFraming.ts';
import type { Ffmpeg } from '../../ffmpeg/ffmpeg.ts';
import type { PassContext } from '../../protocol/pass.ts';
import { cachedOnDisk } from './cachedOnDisk.ts';
import { clipWindow, type Stretch } from './cutList.ts';
import type { ProbedSource } from './probeSource.ts';
import type { PlanSource } from './renderPlan.ts';

/** The whole picture in one crop: it gets black bars where its shape differs from the output's. */
function unframed(width: number, height: number, durationSec: number): ReframeTimeline {
  const crops = [{ track: 0, w: width, h: height, keyframes: [{ t: 0, x: 0, y: 0 }] }];
  return { version: 1, width, height, segments: [{ start: 0, end: durationSec, layout: 'single', crops }] };
}

type FramedBy = 'faces' | 'centre' | 'nothing';

/** Framing, in the source's seconds, for a source that the job brings none for. */
async function sourceFraming(
  { path, media }: ProbedSource,
  plays: readonly Span[],
  { by, maxPeople }: { by: FramedBy; maxPeople: number | null },
  options: { ffmpeg: Ffmpeg; threads: number; onProgress: (done: number) => void; cache: string | null },
): Promise<ReframeTimeline> {
  const { video, durationSec } = media;
  const [width, height] = [Math.round(video.width * video.pixelAspect), video.height];
  if (by === 'nothing') return unframed(width, height, durationSec);
  const spans = mergeSpans(plays).map(([start, end]) => ({ start, end }));
  // Nothing beside the crop: faces could not move it.
  const fits = width / height <= 9 / 16 + 0.01;
  // At least a second: framing leaves out what lasts only a frame.
  if (by === 'centre' || fits || spans.length === 0)
    return centreCropTimeline(width, height, Math.max(1, durationSec));
  return cachedOnDisk(options.cache, path, ['faces', spans, maxPeople], () =>
    stillFraming(path, spans, maxPeople, { ...options, video }),
  );
}

/** Each source with its framing: what the job brings, else what its faces ask for. */
export async function frameSources(
  job: RenderJob | StreetJob,
  sources: readonly ProbedSource[],
  stretches: readonly Stretch[],
  ffmpeg: Ffmpeg,
  context: PassContext,
): Promise<PlanSource[]> {
  const street = job.mode === 'street';
  const brought = street ? job.reframeTimelines : [job.reframeTimeline];
  const by = street || (job.reframe && job.speakerTracking) ? 'faces' : job.reframe ? 'centre' : 'nothing';
  const wish = { by, maxPeople: street ? null : job.maxPeople } as const;
  const cache = street || job.cache ? context.cacheFolder : null;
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
    const options = { ffmpeg, threads: context.budget.threads, onProgress, cache };
    framed.push({ ...source, framing: await sourceFraming(source, plays, wish, options), framingFromSec: 0 });
  }
  return framed;
}
