import type { ProbedSource } from '../compose/plan/probeSource.ts';
import { pictureInput } from '../compose/video/pictureInput.ts';
import type { Frame } from '../faces/frame.ts';
import type { Ffmpeg } from '../ffmpeg/ffmpeg.ts';
import { createCutFinder } from './cutFinder.ts';
import { samplingOf } from './sampling.ts';

/** Frame numbers; `to` is the first one left out. */
export interface FrameRange {
  from: number;
  to: number;
}

export interface Sample extends Frame {
  /** The frame's number. */
  frame: number;
  /** Whether the source cuts between the sample before and this one. */
  afterCut: boolean;
}

const THUMBNAIL = { width: 64, height: 36 };
/** Read before and after the range: a cut is told by the frames around it. */
const MARGIN_SEC = 0.3;

/** Cuts a stream into pictures of one size. */
function pictureReader(bytes: number, onPicture: (picture: Uint8Array) => void): (chunk: Buffer) => void {
  // Not zeroed, since every byte is written; and not from Node's pool, so that it can be moved to another thread.
  let picture = Buffer.allocUnsafeSlow(bytes);
  let filled = 0;
  return (chunk) => {
    for (let at = 0; at < chunk.length; ) {
      const copied = chunk.copy(picture, filled, at);
      at += copied;
      filled += copied;
      if (filled < bytes) return;
      onPicture(picture);
      picture = Buffer.allocUnsafeSlow(bytes);
      filled = 0;
    }
  };
}

/**
 * Decodes a range once, on one thread. Hands on its samples in order, and answers the numbers of the frames in it that
 * begin a new shot. Decoding waits while `onSample` does.
 */
export async function readSamples(
  source: ProbedSource,
  { from, to }: FrameRange,
  { ffmpeg, signal }: { ffmpeg: Ffmpeg; signal?: AbortSignal },
  onSample: (sample: Sample) => void | Promise<void>,
): Promise<number[]> {
  const { rate, fps, every, width, height } = samplingOf(source.media.video);
  const margin = Math.ceil(MARGIN_SEC * fps);
  const first = Math.max(0, from - margin);
  const finder = createCutFinder(fps);
  const waiting: Uint8Array[] = [];
  const firstSample = Math.ceil(from / every) * every;
  let next = firstSample;

  const handOn = async (isOver: boolean): Promise<void> => {
    for (; waiting.length > 0 && (isOver || next - first < finder.judged); next += every) {
      const afterCut = finder.cuts.some((cut) => first + cut > next - every && first + cut <= next);
      await onSample({ width, height, data: waiting.shift()!, frame: next, afterCut });
    }
  };
  const takeSample = pictureReader(width * height * 1.5, (picture) => waiting.push(picture));
  const takeThumbnail = pictureReader(THUMBNAIL.width * THUMBNAIL.height, finder.add);

  const input = pictureInput(source, first / fps);
  // The quick way skips too many pixels of anything larger than 1080p.
  const isSlight = source.media.video.height <= 2.5 * height;
  const shrink = `scale=${width}:${height}:flags=${isSlight ? 'fast_bilinear' : 'area'}:out_range=tv`;
  const frames = [`fps=${rate.num}/${rate.den}:start_time=0`, `trim=end_frame=${to + margin - first}`];
  const graph = [
    `[0:${source.media.video.index}]${frames.join(',')},split[all][some]`,
    // Picking pixels is nearly free; the mean of nine of them takes most of the noise away.
    `[all]scale=${THUMBNAIL.width * 3}:${THUMBNAIL.height * 3}:flags=neighbor,` +
      `scale=${THUMBNAIL.width}:${THUMBNAIL.height}:flags=area,format=gray[thumbnails]`,
    `[some]select='between(n,${firstSample - first},${to - 1 - first})*not(mod(n+${first},${every}))',` +
      `${[...input.filters, shrink].join(',')},format=yuv420p[samples]`,
  ];
  const raw = ['-fps_mode', 'passthrough', '-threads', '1', '-f', 'rawvideo'];
  await ffmpeg.run(
    [
      // Smoothing the blocks of frames that no other is built on takes a tenth of the time, and is lost in shrinking.
      ...[
        '-skip_loop_filter',
        'noref',
        ...input.args,
        '-filter_complex_threads',
        '1',
        '-filter_complex',
        graph.join(';'),
      ],
      ...[
        '-map',
        '[thumbnails]',
        ...raw,
        'pipe:4',
        '-map',
        '[samples]',
        ...raw,
        '-avioflags',
        'direct',
        'pipe:1',
      ],
    ],
    {
      signal,
      onSideData: takeThumbnail,
      onData(chunk) {
        takeSample(chunk);
        return handOn(false);
      },
    },
  );
  finder.end();
  await handOn(true);
  return finder.cuts.map((cut) => first + cut).filter((cut) => cut >= from && cut < to);
}
