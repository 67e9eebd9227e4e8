import { basename } from 'node:path';
import type { Ffmpeg } from '../../ffmpeg/ffmpeg.ts';
import { PassError } from '../../protocol/pass.ts';
import { cachedProbe } from './cachedProbe.ts';
import type { PlanSource } from './renderPlan.ts';

/** A source before it is framed. */
export type ProbedSource = Omit<PlanSource, 'framing' | 'framingFromSec'>;

export async function probeSource(
  path: string,
  ffmpeg: Ffmpeg,
  cache: string | null = null,
): Promise<ProbedSource> {
  const media = await cachedProbe(path, ffmpeg, cache).catch((error: unknown) => {
    throw new PassError('probe', `"${basename(path)}" has no readable video. Is the file still there?`, {
      cause: error,
    });
  });
  if (!media.video)
    throw new PassError('probe', `"${basename(path)}" has no readable video: it holds no picture.`);
  return { path, media: { ...media, video: media.video } };
}
