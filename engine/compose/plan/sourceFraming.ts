import { mergeSpans } from '../../../shared/cuts/spans.ts';
import { lockTimeline } from '../../../shared/framing/lockTimeline.ts';
import { centreCropTimeline } from '../../../shared/framing/wholeShot.ts';
import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import type { RenderJob, RenderWord, StreetJob } from '../../../shared/records/renderJob.ts';
import { roundMs, type Span } from '../../../shared/records/time.ts';
import type { Ffmpeg } from '../../ffmpeg/ffmpeg.ts';
import { frameSource } from '../../framing/frameSource.ts';
import type { PassContext } from '../../protocol/pass.ts';
import { shownSize } from '../../scan/sampling.ts';
import { type CutList, clipWindow, type Stretch } from './cutList.ts';
import type { ProbedSource } from './probeSource.ts';
import type { PlanSource } from './renderPlan.ts';

/** The whole picture in one crop: it gets black bars where its shape differs from the output's. */
function unframed(width: number, height: number, durationSec: number): ReframeTimeline {
  const crops = [{ track: 0, w: width, h: height, keyframes: [{ t: 0, x: 0, y: 0 }] }];
  return { version: 1, width, height, segments: [{ start: 0, end: durationSec, layout: 'single', crops }] };
}

/** Decoding across a shorter gap costs less than a seek, and the camera keeps its place through it. */
const SCANNED_GAP_SEC = 3;

/** The stretches to scan for what plays. */
const scannedSpans = (plays: readonly Span[]): Span[] =>
  mergeSpans(plays.map(({ start, end }) => ({ start, end: end + SCANNED_GAP_SEC }))).map(([start, end]) => ({
    start,
    end: roundMs(end - SCANNED_GAP_SEC),
  }));

/** The words that are heard while these stretches play, back in the source's seconds. */
const wordsInSource = (words: readonly RenderWord[], plays: readonly Stretch[]): RenderWord[] =>
  plays.flatMap(({ start, end, at }) =>
    words
      .filter((word) => word.start >= at && word.start < at + end - start)
      .map((word) => ({ ...word, start: word.start - at + start, end: word.end - at + start })),
  );

/** Each source with its framing: what the job brings, else what its faces ask for. */
export async function frameSources(
  job: RenderJob | StreetJob,
  sources: readonly ProbedSource[],
  { stretches, words }: CutList,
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
    const plays = stretches.filter((stretch) => stretch.source === index);
    const { width, height } = shownSize(source.media.video);
    const { durationSec } = source.media;
    const spoken = wordsInSource(words, plays);
    // The page frames no interview without words: its stage shows the middle, and so must the video.
    const staysCentred = by === 'centre' || plays.length === 0 || (street && spoken.length === 0);
    let framing: ReframeTimeline;
    if (by === 'nothing') framing = unframed(width, height, durationSec);
    // At least a second: framing leaves out what lasts only a frame.
    else if (staysCentred) framing = centreCropTimeline(width, height, Math.max(1, durationSec));
    else {
      const onProgress = (done: number): void =>
        context.emit.stage('reframe', 0.6 + (0.2 * (index + done)) / sources.length, 'framing the picture');
      onProgress(0);
      const wish = { words: spoken, maxPeople: street ? null : job.maxPeople };
      const options = { ffmpeg, threads: context.budget.threads, onProgress, cache: context.cacheFolder };
      framing = await frameSource(source, scannedSpans(plays), wish, options);
      if (!street && job.trackingMode === 'lock') framing = lockTimeline(framing);
    }
    framed.push({ ...source, framing, framingFromSec: 0 });
  }
  return framed;
}
