import { basename } from 'node:path';
import type { Music } from '../../../shared/records/looks.ts';
import { FfmpegError } from '../../ffmpeg/errorReader.ts';
import type { Ffmpeg } from '../../ffmpeg/ffmpeg.ts';
import type { AudioFacts } from '../../ffmpeg/mediaFacts.ts';
import { PassError } from '../../protocol/pass.ts';
import { cachedProbe } from './cachedProbe.ts';

export interface ProbedMusic extends Music {
  audio: AudioFacts;
}

/** Probes the job's music, if any. Called early, so that a bad file fails before minutes of analysis. */
export async function probeMusic(
  music: Music | null,
  ffmpeg: Ffmpeg,
  cache: string | null,
): Promise<ProbedMusic | null> {
  if (!music || !(music.volume > 0)) return null;
  const unplayable = (cause?: unknown): PassError =>
    new PassError(
      'probe',
      `"${basename(music.track)}" has no sound to play as music. Choose another track.`,
      { cause },
    );
  const { audio } = await cachedProbe(music.track, ffmpeg, cache).catch((error: unknown) => {
    throw error instanceof FfmpegError ? unplayable(error) : error;
  });
  if (!audio) throw unplayable();
  return { ...music, audio };
}
