import type { RenderJob, RenderWord, StreetJob } from '../../../shared/records/renderJob.ts';
import type { Ffmpeg } from '../../ffmpeg/ffmpeg.ts';
import type { PassContext } from '../../protocol/pass.ts';
import { transcribe } from '../../speech/transcribe.ts';
import { cachedOnDisk } from './cachedOnDisk.ts';
import { clipWindow } from './cutList.ts';
import type { ProbedSource } from './probeSource.ts';

/** Whether the title is written from what is said. */
export const writesTitle = ({ title }: RenderJob | StreetJob): boolean =>
  title.enabled && title.mode !== 'user';

/** The clip's words in clip seconds: the job's, else what is heard, when captions, cuts or the title need them. */
export async function clipWords(
  job: RenderJob,
  source: ProbedSource,
  ffmpeg: Ffmpeg,
  context: PassContext,
): Promise<readonly RenderWord[]> {
  if (job.words) return job.words;
  const { audio } = source.media;
  const captioned = job.captions.enabled !== false;
  if (!audio || (!captioned && job.tighten === 'off' && !writesTitle(job))) return [];
  const { signal, budget, workFolder, cacheFolder, emit } = context;
  const window = clipWindow(job, source.media.durationSec);
  emit.stage('transcribe', 0.05, 'listening to the words');
  const sound = { path: source.path, stream: audio.index, span: window };
  const words = await cachedOnDisk(cacheFolder, source.path, ['words', sound.stream, window], () =>
    transcribe(sound, {
      ...{ ffmpeg, signal, threads: budget.threads, workFolder },
      onProgress: (heard) => emit.stage('transcribe', 0.05 + 0.55 * heard, 'listening to the words'),
    }),
  );
  return words.map((word) => ({ ...word, start: word.start - window.start, end: word.end - window.start }));
}
