import { type Ffmpeg, fedInput, fileUrl } from '../../ffmpeg/ffmpeg.ts';
import type { AudioFacts } from '../../ffmpeg/mediaFacts.ts';
import { SOUND_RATE, soundEncoding } from '../encoding.ts';
import type { Stretch } from '../plan/cutList.ts';
import type { ProbedMusic } from '../plan/probeMusic.ts';
import { createSoundCutter, type SoundSpan } from './soundCutter.ts';

export interface SoundSource {
  path: string;
  media: { audio: AudioFacts | null };
  /** Seconds of the file in one true second, where its clock drifts. Its stretches are then in true seconds. */
  clockRate?: number;
  gainDb?: number;
}

interface SoundWork {
  sources: readonly SoundSource[];
  stretches: readonly Stretch[];
  /** How long the picture is: the sound is made exactly as long. */
  samples: number;
  music: ProbedMusic | null;
  /** Lays further sounds over a chunk that begins at this sample of the output. */
  overlay?: (chunk: Buffer, at: number) => void;
  /** In place of a video's sound. */
  encoding?: readonly string[];
  output: string;
  ffmpeg: Ffmpeg;
  signal: AbortSignal;
}

type Write = (samples: Buffer) => Promise<void>;

const FRAME_BYTES = 4;
/** Decoding over a longer gap costs more than starting anew behind it. */
const LONGEST_GAP_SEC = 60;
const SILENCE = Buffer.alloc(SOUND_RATE * FRAME_BYTES);
const MUSIC_FADE_SEC = 1.5;
/** Voice and music together may be louder than a file can hold. A decibel is left for the encoder's overshoot. */
const LIMITER = 'alimiter=limit=0.89:level=0:latency=1';

const sampleAt = (sec: number): number => Math.round(sec * SOUND_RATE);

/** One channel is heard at full strength on both sides, as players do; ffmpeg by itself would halve its power. */
const toStereo = (channels: number): string =>
  channels === 1 ? 'pan=stereo|c0=c0|c1=c0' : 'aformat=channel_layouts=stereo';

/** ffmpeg resamples only between whole rates: pretending to very high ones gets a ratio exact to a ten-millionth. */
function withoutDrift(clockRate: number): string[] {
  const [wanted, recorded] = [1e7, Math.round(1e7 * clockRate)];
  return recorded === wanted ? [] : [`asetrate=${recorded}`, `aresample=${wanted}`, `asetrate=${SOUND_RATE}`];
}

/** Stretches that one reader of a source can take one after another. */
function chains(stretches: readonly Stretch[]): Stretch[][] {
  const found: Stretch[][] = [];
  for (const stretch of stretches) {
    const last = found.at(-1)?.at(-1);
    const gap = last && last.source === stretch.source ? stretch.start - last.end : -1;
    if (gap >= 0 && gap <= LONGEST_GAP_SEC) found.at(-1)!.push(stretch);
    else found.push([stretch]);
  }
  return found;
}

/** The chain's spans in samples; stretches that touch are one, or their seam would be faded. */
function spansOf(chain: readonly Stretch[]): SoundSpan[] {
  const spans: SoundSpan[] = [];
  const origin = chain[0]!.start;
  let end = Number.NEGATIVE_INFINITY;
  for (const { start, end: to, at } of chain) {
    const count = sampleAt(at + to - start) - sampleAt(at);
    if (start === end) spans.at(-1)!.count += count;
    else spans.push({ from: sampleAt(start - origin), count });
    end = to;
  }
  return spans;
}

async function writeChain(chain: readonly Stretch[], work: SoundWork, write: Write): Promise<void> {
  const { path, media, clockRate = 1, gainDb } = work.sources[chain[0]!.source]!;
  const cutter = createSoundCutter(spansOf(chain));
  const start = chain[0]!.start;
  const length = chain.at(-1)!.end - start;
  if (media.audio) {
    // Sound that begins late or has gaps would else move forward, away from the lips.
    const even = `aresample=${SOUND_RATE}:async=1:first_pts=0`;
    const gain = gainDb ? [`volume=${gainDb}dB`] : [];
    const filters = [even, ...withoutDrift(clockRate), ...gain, toStereo(media.audio.channels)];
    await work.ffmpeg.run(
      [
        ...(start > 0 ? ['-ss', (start * clockRate).toFixed(6)] : []),
        ...['-t', (length * clockRate + 0.1).toFixed(6), '-vn', '-i', fileUrl(path)],
        ...['-map', `0:${media.audio.index}`, '-af', filters.join(',')],
        ...['-f', 's16le', 'pipe:1'],
      ],
      {
        signal: work.signal,
        onData: async (chunk) => {
          for (const samples of cutter.take(chunk)) await write(samples);
        },
      },
    );
  }
  for (const silence of cutter.end()) await write(silence);
}

/** The voice of all stretches, cut to the sample, and silence up to the picture's end. */
async function writeVoice(work: SoundWork, write: Write): Promise<void> {
  let at = 0;
  const put: Write = async (samples) => {
    const fits = samples.subarray(0, Math.max(0, work.samples - at) * FRAME_BYTES);
    if (fits.length === 0) return;
    work.overlay?.(fits, at);
    at += fits.length / FRAME_BYTES;
    await write(fits);
  };
  for (const chain of chains(work.stretches)) await writeChain(chain, work, put);
  while (at < work.samples) await put(Buffer.from(SILENCE.subarray(0, (work.samples - at) * FRAME_BYTES)));
}

/** Music plays under the voice from the start, again when it ends early, and fades with the last picture. */
function musicArgs({ music, samples }: SoundWork): string[] {
  if (!music) return ['-map', '0:a'];
  const { audio } = music;
  const fade = Math.min(MUSIC_FADE_SEC, samples / SOUND_RATE / 4);
  const under = [
    `aresample=${SOUND_RATE}`,
    toStereo(audio.channels),
    `volume=${music.volume}`,
    `afade=out:st=${(samples / SOUND_RATE - fade).toFixed(3)}:d=${fade.toFixed(3)}`,
  ];
  const mix = `[1:${audio.index}]${under.join(',')}[m];[0:a][m]amix=duration=first:normalize=0,${LIMITER}[out]`;
  return ['-stream_loop', '-1', '-vn', '-i', fileUrl(music.track), '-filter_complex', mix, '-map', '[out]'];
}

export async function encodeAudio(work: SoundWork): Promise<void> {
  const voice = ['-f', 's16le', '-ar', String(SOUND_RATE), '-ac', '2', '-i', fedInput(0)];
  await work.ffmpeg.run(
    [...voice, ...musicArgs(work), ...(work.encoding ?? soundEncoding), fileUrl(work.output)],
    {
      signal: work.signal,
      feeds: [(write) => writeVoice(work, write)],
    },
  );
}
