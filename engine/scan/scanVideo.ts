import { mergeSpans } from '../../shared/cuts/spans.ts';
import { roundMs, type Span } from '../../shared/records/time.ts';
import type { ProbedSource } from '../compose/plan/probeSource.ts';
import { together } from '../compose/together.ts';
import type { Ffmpeg } from '../ffmpeg/ffmpeg.ts';
import type { Tracklet } from './faceTracker.ts';
import { linkPeople } from './linkPeople.ts';
import { type FrameRange, readSamples } from './readSamples.ts';
import { samplingOf, shownSize } from './sampling.ts';
import type { Scan } from './scan.ts';
import { startTrackerThread } from './trackerThread.ts';

export interface ScanOptions {
  ffmpeg: Ffmpeg;
  threads: number;
  /** The fraction of the stretches that has been looked at. */
  onProgress?: (done: number) => void;
}

/** Each part costs a seek: less than this is not worth one. */
const SHORTEST_PART_SEC = 8;
/** A longer part would keep the other threads waiting at the end. */
const LONGEST_PART_SEC = 120;
/** Tracking takes about a third of the time of decoding, and each of its threads 150 MB and half a second to start. */
const DECODERS_PER_TRACKER = 3;
const MOST_DECODERS = 9;

const framesIn = (ranges: readonly FrameRange[]): number =>
  ranges.reduce((sum, { from, to }) => sum + to - from, 0);

/** Parts of about equal length, as many as there are threads or a multiple of it. */
function partsOf(ranges: readonly FrameRange[], threads: number, fps: number): FrameRange[] {
  const perThread = framesIn(ranges) / threads;
  const length = perThread / Math.ceil(perThread / (LONGEST_PART_SEC * fps));
  return ranges.flatMap(({ from, to }) => {
    const count = Math.max(1, Math.round((to - from) / length));
    const border = (index: number): number => from + Math.round(((to - from) * index) / count);
    return Array.from({ length: count }, (_, index) => ({ from: border(index), to: border(index + 1) }));
  });
}

function shotsOf(spans: readonly Span[], cuts: readonly number[]): Span[] {
  return spans.flatMap(({ start, end }) => {
    const borders = [start, ...cuts.filter((cut) => cut > start && cut < end), end];
    return borders.slice(1).map((until, index) => ({ start: borders[index]!, end: until }));
  });
}

/**
 * Looks at stretches of a video, in source seconds, decoding them once.
 * 1. The stretches are divided into parts. For each part one ffmpeg yields the cuts and eight pictures a second.
 * 2. A tracker in another thread finds the faces in those pictures, follows them and measures their mouths.
 * 3. `linkPeople` joins what all parts saw into people.
 */
export async function scanVideo(
  source: ProbedSource,
  stretches: readonly Span[],
  { ffmpeg, threads, onProgress }: ScanOptions,
): Promise<Scan> {
  const { video } = source.media;
  const sampling = samplingOf(video);
  const { fps, every } = sampling;
  const spans = mergeSpans(stretches).map(([start, end]) => ({ start, end }));
  const ranges = spans
    .map(({ start, end }) => ({
      from: Math.round(start * fps),
      to: Math.round(Math.min(end, video.endSec) * fps),
    }))
    .filter(({ from, to }) => to > from);
  const total = framesIn(ranges);
  const mostParts = Math.max(ranges.length, Math.ceil(total / fps / SHORTEST_PART_SEC));
  const lanes = Math.min(threads, MOST_DECODERS, mostParts);
  const waiting = partsOf(ranges, lanes, fps);

  const cutFrames: number[] = [];
  const tracklets: Tracklet[] = [];
  let seen = 0;
  const percent = (): number => Math.min(100, Math.floor((seen / total) * 100));
  const trackers = Array.from({ length: Math.ceil(lanes / DECODERS_PER_TRACKER) }, startTrackerThread);
  const scanParts = (lane: number) => async (signal: AbortSignal) => {
    const tracker = trackers[lane % trackers.length]!;
    for (let part = waiting.shift(); part; part = waiting.shift()) {
      const cuts = await readSamples(source, part, { ffmpeg, signal }, (sample) => {
        const before = percent();
        seen += every;
        if (percent() > before) onProgress?.(percent() / 100);
        return tracker.see(lane, sample);
      });
      cutFrames.push(...cuts);
      tracklets.push(...(await tracker.finish(lane)));
    }
  };
  try {
    await together(Array.from({ length: lanes }, (_, lane) => scanParts(lane)));
  } finally {
    await Promise.all(trackers.map((tracker) => tracker.stop()));
  }

  const cuts = cutFrames.sort((a, b) => a - b).map((frame) => roundMs(frame / fps));
  const shots = shotsOf(spans, cuts);
  return {
    ...shownSize(video),
    sampleFps: fps / every,
    cuts,
    shots,
    sightings: linkPeople(tracklets, shots, sampling),
  };
}
