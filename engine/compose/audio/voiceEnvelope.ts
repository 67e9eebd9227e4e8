import { assembledEnvelope } from '../../../shared/caption/assembledEnvelope.ts';
import type { OnsetEnvelope } from '../../../shared/caption/onsets.ts';
import { ONSET_SAMPLE_RATE, RmsDbStream } from '../../../shared/caption/rmsDbStream.ts';
import { hullOf } from '../../../shared/cuts/spans.ts';
import type { Span } from '../../../shared/records/time.ts';
import { type Ffmpeg, fileUrl } from '../../ffmpeg/ffmpeg.ts';
import type { MediaFacts } from '../../ffmpeg/mediaFacts.ts';
import type { Stretch } from '../plan/cutList.ts';

interface Heard {
  path: string;
  media: MediaFacts;
}

async function loudness(
  { path, media }: Heard,
  { start, end }: Span,
  ffmpeg: Ffmpeg,
): Promise<OnsetEnvelope> {
  if (!media.audio) return new Float32Array(0);
  const bins = new RmsDbStream();
  await ffmpeg.run(
    [
      ...(start > 0 ? ['-ss', start.toFixed(6)] : []),
      ...['-t', (end - start).toFixed(6), '-vn', '-i', fileUrl(path)],
      ...['-map', `0:${media.audio.index}`, '-af', `aresample=${ONSET_SAMPLE_RATE}:async=1:first_pts=0`],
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
): Promise<OnsetEnvelope | null> {
  const windows = sources.map((_, source) =>
    hullOf(stretches.filter((stretch) => stretch.source === source)),
  );
  const envelopes = await Promise.all(
    sources.map(async (source, i) =>
      windows[i]!.end > windows[i]!.start ? loudness(source, windows[i]!, ffmpeg) : new Float32Array(0),
    ),
  );
  const pieces = stretches.map(({ source, start, end, at }) => {
    const from = windows[source]!.start;
    return { path: String(source), start: start - from, end: end - from, at };
  });
  return assembledEnvelope(pieces, new Map(envelopes.map((envelope, i) => [String(i), envelope])));
}
