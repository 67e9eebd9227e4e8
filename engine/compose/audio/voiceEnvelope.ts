import { assembledEnvelope } from '../../../shared/caption/assembledEnvelope.ts';
import type { OnsetEnvelope } from '../../../shared/caption/onsets.ts';
import { ONSET_SAMPLE_RATE, RmsDbStream } from '../../../shared/caption/rmsDbStream.ts';
import { hullOf } from '../../../shared/cuts/spans.ts';
import type { Span } from '../../../shared/records/time.ts';
import { type Ffmpeg, fileUrl } from '../../ffmpeg/ffmpeg.ts';
import type { MediaFacts } from '../../ffmpeg/mediaFacts.ts';
import { cachedOnDisk } from '../plan/cachedOnDisk.ts';
import type { Stretch } from '../plan/cutList.ts';

interface Heard {
  path: string;
  media: MediaFacts;
}

async function loudness(path: string, stream: number, { start, end }: Span, ffmpeg: Ffmpeg) {
  const bins = new RmsDbStream();
  await ffmpeg.run(
    [
      ...(start > 0 ? ['-ss', start.toFixed(6)] : []),
      ...['-t', (end - start).toFixed(6), '-vn', '-i', fileUrl(path)],
      ...['-map', `0:${stream}`, '-af', `aresample=${ONSET_SAMPLE_RATE}:async=1:first_pts=0`],
      ...['-ac', '1', '-f', 's16le', 'pipe:1'],
    ],
    { onData: (chunk) => bins.push(chunk) },
  );
  return bins.end();
}

/** The loudness of the finished video's voice, by which captions are timed as on the stage. */
export async function voiceEnvelope(
  sources: readonly Heard[],
  stretches: readonly Stretch[],
  ffmpeg: Ffmpeg,
  cache: string | null,
): Promise<OnsetEnvelope | null> {
  const windows = sources.map((_, source) =>
    hullOf(stretches.filter((stretch) => stretch.source === source)),
  );
  const envelopes = await Promise.all(
    sources.map(async ({ path, media }, i) => {
      const window = windows[i]!;
      if (!media.audio || window.end <= window.start) return new Float32Array(0);
      const { index } = media.audio;
      const levels = await cachedOnDisk(cache, path, ['loudness', index, window], async () => [
        ...(await loudness(path, index, window, ffmpeg)),
      ]);
      return Float32Array.from(levels);
    }),
  );
  const pieces = stretches.map(({ source, start, end, at }) => {
    const from = windows[source]!.start;
    return { path: String(source), start: start - from, end: end - from, at };
  });
  return assembledEnvelope(pieces, new Map(envelopes.map((envelope, i) => [String(i), envelope])));
}
