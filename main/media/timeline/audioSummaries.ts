import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { HostAnswer } from '../../../bridge/bridge.ts';
import { ONSET_BIN_SEC } from '../../../shared/caption/onsets.ts';
import { ONSET_SAMPLE_RATE, RmsDbStream } from '../../../shared/caption/rmsDbStream.ts';
import { createSingleFlight } from '../../../shared/general/singleFlight.ts';
import { hasPlayableExt } from '../../../shared/media/extensions.ts';
import { FIRST_SOUND } from '../../../shared/media/firstSound.ts';
import type { OnsetEnvelope, WaveformSummary } from '../../../shared/records/media.ts';
import { getLogger } from '../../logging/logger.ts';
import { isSafeLocalInput } from '../../paths/guards.ts';
import { sourceKey } from '../fileVersion.ts';
import { failureText } from '../tools/mediaTools.ts';
import { PeakStream, WAVEFORM_BUCKET_SIZE } from './peakStream.ts';
import type { SourceMeta, SourceMetaReader } from './sourceMeta.ts';
import type { TimelineTools } from './timelineTools.ts';

const WAVEFORM_SAMPLE_RATE = 8_000;
/** The same priority as the coarse filmstrip: a timeline shows both first. */
const PRIORITY = 0;

/** A row of numbers that stands for a source's sound. */
interface SummaryKind {
  name: string;
  count: 'buckets' | 'bins';
  folder: string;
  extension: string;
  sampleRate: number;
  format: 'f32le' | 's16le';
  /** Taps of the filter that brings the sound to that rate. */
  filterSize: number;
  fold: () => { push(chunk: Buffer): void; end(): Float32Array };
  silent: (meta: SourceMeta) => Float32Array;
  mayBeEmpty: boolean;
}

const WAVEFORM: SummaryKind = {
  name: 'waveform',
  count: 'buckets',
  folder: 'waveforms',
  extension: 'f32',
  sampleRate: WAVEFORM_SAMPLE_RATE,
  format: 'f32le',
  // A short filter is good enough for drawing, and saves a third of the time.
  filterSize: 8,
  fold: () => new PeakStream(),
  silent: ({ durationSec }) =>
    new Float32Array(Math.max(1, Math.ceil((durationSec * WAVEFORM_SAMPLE_RATE) / WAVEFORM_BUCKET_SIZE))),
  mayBeEmpty: false,
};

const ONSETS: SummaryKind = {
  name: 'onset envelope',
  count: 'bins',
  folder: 'onsets',
  extension: 'onset.f32',
  sampleRate: ONSET_SAMPLE_RATE,
  format: 's16le',
  filterSize: 32,
  fold: () => new RmsDbStream(),
  silent: () => new Float32Array(0),
  mayBeEmpty: true,
};

const summaryArgs = (path: string, { sampleRate, format, filterSize }: SummaryKind): string[] => [
  ...['-v', 'error', '-nostdin', '-vn', '-i', path, ...FIRST_SOUND],
  '-af',
  // Sound that begins late or has gaps would else move forward, away from its pictures and words.
  `aresample=${sampleRate}:filter_size=${filterSize}:async=1:first_pts=0,` +
    // In large pieces: handling a few samples at a time would take longer than decoding them.
    'asetnsamples=n=32768:p=0',
  ...['-flush_packets', '0', '-ac', '1', '-ar', String(sampleRate), '-f', format, '-'],
];

interface Services {
  /** The timeline's cache; each kind has its folder there. */
  root: string;
  timeline: TimelineTools;
  sourceMeta: SourceMetaReader;
}

function createSummary(kind: SummaryKind, { root, timeline, sourceMeta }: Services) {
  const log = getLogger('timeline');
  const runs = createSingleFlight<Uint8Array | null>();

  const readStored = async (file: string): Promise<Uint8Array | null> => {
    const bytes = await readFile(file).catch(() => null);
    if (!bytes || bytes.length % 4 !== 0 || (bytes.length === 0 && !kind.mayBeEmpty)) return null;
    return bytes;
  };

  const extract = async (path: string): Promise<Float32Array> => {
    const startedAt = performance.now();
    const stream = kind.fold();
    await timeline.runFfmpeg(summaryArgs(path, kind), {
      onOutput: (chunk) => stream.push(chunk),
    });
    const values = stream.end();
    log.info(kind.name, { [kind.count]: values.length, ms: Math.round(performance.now() - startedAt) });
    return values;
  };

  const make = async (path: string, key: string, file: string): Promise<Uint8Array | null> => {
    let values: Float32Array;
    try {
      const meta = await sourceMeta(key, path);
      values =
        meta && !meta.hasAudio ? kind.silent(meta) : await timeline.inSlot(PRIORITY, () => extract(path));
    } catch (error) {
      log.warn(`${kind.name} failed`, { error: failureText(error, 400) });
      return null;
    }
    await mkdir(dirname(file), { recursive: true })
      .then(() => writeFile(`${file}.part`, values))
      .then(() => rename(`${file}.part`, file))
      // The answer is there all the same; it is made again next time.
      .catch(() => {});
    return new Uint8Array(values.buffer);
  };

  return async (path: unknown): Promise<Uint8Array | null> => {
    if (!isSafeLocalInput(path) || !hasPlayableExt(path)) return null;
    const key = await sourceKey(path).catch(() => null);
    if (key === null) return null;
    const file = join(root, kind.folder, `${key}.${kind.extension}`);
    return runs.run(file, async () => (await readStored(file)) ?? make(path, key, file));
  };
}

/** The peaks that the timeline draws and the loudness that captions are timed by. Neither ever fails. */
export function createAudioSummaries(services: Services) {
  const peaks = createSummary(WAVEFORM, services);
  const loudness = createSummary(ONSETS, services);
  return {
    async waveformSummary(path: unknown): Promise<HostAnswer<WaveformSummary> | null> {
      const amplitudes = await peaks(path);
      return (
        amplitudes && {
          sampleRate: WAVEFORM_SAMPLE_RATE,
          bucketSize: WAVEFORM_BUCKET_SIZE,
          totalSamples: (amplitudes.byteLength / 4) * WAVEFORM_BUCKET_SIZE,
          amplitudes,
        }
      );
    },
    async onsetEnvelope(path: unknown): Promise<HostAnswer<OnsetEnvelope> | null> {
      const db = await loudness(path);
      return db && { binSec: ONSET_BIN_SEC, db };
    },
  };
}
