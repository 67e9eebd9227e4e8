import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Bitrate, JobPictureLook } from '../../../shared/records/renderJob.ts';
import { type Ffmpeg, fedInput } from '../../ffmpeg/ffmpeg.ts';
import { pictureEncoding } from '../encoding.ts';
import { layerInput } from '../layers/layerInput.ts';
import type { Layer } from '../layers/layers.ts';
import { perSecond } from '../plan/frameRate.ts';
import type { RenderPlan } from '../plan/renderPlan.ts';
import { runInPool } from '../runInPool.ts';
import { colourFilters } from './colourFilters.ts';
import type { Size } from './paneFilters.ts';
import { partGraph } from './partGraph.ts';
import type { Part } from './parts.ts';
import type { Encoders } from './partsAtOnce.ts';
import { pictureInput } from './pictureInput.ts';
import { encodePart, type PicturePart } from './pictureParts.ts';

interface PictureWork {
  plan: RenderPlan;
  parts: readonly (Part & PicturePart)[];
  layers: readonly Layer[];
  look: JobPictureLook | null;
  size: Size;
  bitrate: Bitrate;
  encoders: Encoders;
  folder: string;
  ffmpeg: Ffmpeg;
  signal: AbortSignal;
  /** Frames made so far. */
  onProgress: (frames: number) => void;
}

/** Looking ahead for their rate would hold up the first ones. */
const FED_PICTURES = ['-f', 'apng', '-analyzeduration', '1', '-fpsprobesize', '0', '-threads', '1'];
/** Containers report rounded durations. */
const ROUNDING_SEC = 0.5;

async function makePart(
  work: PictureWork,
  part: Part & PicturePart,
  signal: AbortSignal,
  onFrames: (frames: number) => void,
): Promise<void> {
  const { plan, layers, look, size, bitrate, folder, ffmpeg } = work;
  const { rate } = plan;
  const source = plan.sources[part.source]!;
  const { media } = source;
  const inputs = await Promise.all(layers.map((layer) => layerInput(layer, part, rate, signal)));
  const fps = perSecond(rate);
  // A part that begins after the last frame must still read that frame, which stands in for it.
  const lastFrames = Math.max(0, Math.floor(media.video.endSec * fps) - 5);
  const readFrom = Math.min(part.runs[0]!.from, lastFrames);
  const picture = pictureInput(source, readFrom / fps);
  const graph = join(folder, `part-${part.at}.graph`);
  await writeFile(
    graph,
    partGraph({
      part,
      rate,
      size,
      source: media.video,
      readFrom,
      heldSec: ROUNDING_SEC + Math.max(0, media.durationSec - media.video.endSec),
      prepare: picture.filters,
      colour: colourFilters(media.video, look),
      layers: layers.filter((_, i) => inputs[i]),
    }),
  );
  const feeds = inputs.filter((input) => typeof input === 'function');
  const layerArgs = inputs.flatMap((input) => {
    if (typeof input !== 'function') return input ? ['-i', input] : [];
    return [...FED_PICTURES, '-i', fedInput(feeds.indexOf(input))];
  });
  await encodePart(
    part,
    rate,
    [
      ...[...picture.args, ...layerArgs, plan.graphOption, graph, '-map', '[out]'],
      ...[...pictureEncoding(bitrate, rate), '-threads', String(work.encoders.threads)],
    ],
    ffmpeg,
    { signal, feeds, onProgress: (_, frames) => onFrames(frames) },
  );
  onFrames(part.count);
}

/** Makes all parts of the picture, some side by side. */
export async function encodeVideo(work: PictureWork): Promise<void> {
  const frames = work.parts.map(() => 0);
  // The longest first: a long one at the end would keep all other workers waiting. Those of like length in playing
  // order, in which their captions are drawn.
  const seconds = (part: number): number => Math.round(work.parts[part]!.count / perSecond(work.plan.rate));
  const longestFirst = [...work.parts.keys()].sort((a, b) => seconds(b) - seconds(a));
  await runInPool(longestFirst, work.encoders, async (index, othersFailed) => {
    const signal = AbortSignal.any([work.signal, othersFailed]);
    await makePart(work, work.parts[index]!, signal, (done) => {
      frames[index] = done;
      work.onProgress(frames.reduce((sum, count) => sum + count, 0));
    });
  });
}
