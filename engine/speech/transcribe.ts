// From sound to words: ffmpeg streams the samples, the detector finds speech, the chunker cuts it at pauses, and
// each lane has a chunk recognised and aligned. Only the few chunks that wait for a lane lie in memory.
import { setMaxListeners } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { totalmem } from 'node:os';
import { join } from 'node:path';
import { clamp } from '../../shared/general/clamp.ts';
import { errorText } from '../../shared/general/errorText.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import type { Ffmpeg } from '../ffmpeg/ffmpeg.ts';
import { createAligner, MisfitError } from './aligner/createAligner.ts';
import { timesByEnergy } from './aligner/timesByEnergy.ts';
import { type Chunk, endOf } from './chunks/chunk.ts';
import { createChunker } from './chunks/createChunker.ts';
import { createSpeechDetector } from './chunks/speechDetector.ts';
import { createTranscript } from './createTranscript.ts';
import { type Ears, hearChunk } from './hearChunk.ts';
import { readSound, SAMPLE_RATE, type Sound } from './readSound.ts';
import { startRecogniser } from './recogniser/startRecogniser.ts';
import { trueFillers } from './trueFillers.ts';
import { wholeWords } from './wholeWords.ts';
import { createWorkQueue } from './workQueue.ts';

export type { Sound };

interface TranscribeOptions {
  ffmpeg: Ffmpeg;
  signal: AbortSignal;
  /** How many chunks may be listened to at once. */
  threads: number;
  /** An existing folder for the sound on its way to the aligner. */
  workFolder: string;
  /** Also the "um" and "uh" that the recogniser leaves out, which is most of them. */
  fillers?: boolean;
  /** The fraction heard so far, and the transcript up to the first chunk that is still missing. */
  onProgress?: (heard: number, transcript: () => TranscriptWord[]) => void;
  /** Gets the whole sound as it passes, which saves decoding it a second time. */
  onSamples?: ((samples: Float32Array) => void) | undefined;
  /** Is told when words get rough times. Default: standard error, the engine's log. */
  log?: (line: string) => void;
}

/** A lane holds about 300 MB; together they may have a quarter of the machine's memory. */
const MOST_LANES = Math.floor(totalmem() / 4 / 300e6);
/** Progress is also told while nobody speaks, after so much sound. */
const TELL_EVERY_SEC = 30;

/** The words said in a recording, in seconds of the file. They never overlap; silence and music have none. */
export async function transcribe(sound: Sound, options: TranscribeOptions): Promise<TranscriptWord[]> {
  const { ffmpeg, onProgress, onSamples, log = console.error } = options;
  const { span } = sound;
  const lanes = clamp(options.threads, 1, MOST_LANES);
  const failure = new AbortController();
  const signal = AbortSignal.any([options.signal, failure.signal]);
  // Each lane's two programs listen to it, which Node would take for a leak.
  setMaxListeners(0, signal);
  const folder = await mkdtemp(join(options.workFolder, 'speech-'));
  const queue = createWorkQueue<{ index: number; chunk: Chunk }>(lanes, signal);
  const transcript = createTranscript();
  const aligner = createAligner(signal);
  const logged = new Set<string>();

  let [readSec, unheardSec, told] = [0, 0, 0];
  const tell = (): void => {
    told = clamp((readSec - unheardSec) / (span.end - span.start), told, 1);
    onProgress?.(told, transcript.written);
  };

  const read = async (): Promise<void> => {
    const detector = await createSpeechDetector();
    const chunker = createChunker(span.start);
    let [count, toldAtSec] = [0, 0];
    const put = async (chunks: readonly Chunk[]): Promise<void> => {
      for (const chunk of chunks) {
        unheardSec += endOf(chunk) - chunk.startSec;
        toldAtSec = readSec;
        await queue.put({ index: count++, chunk });
      }
    };
    try {
      await readSound(sound, ffmpeg, signal, async (samples) => {
        onSamples?.(samples);
        const chunks = chunker.take(await detector.take(samples));
        readSec += samples.length / SAMPLE_RATE;
        await put(chunks);
        if (readSec - toldAtSec < TELL_EVERY_SEC) return;
        toldAtSec = readSec;
        tell();
      });
      await put(chunker.end());
      queue.close();
    } finally {
      await detector.release();
    }
  };

  const alignIn =
    (own: string): Ears['align'] =>
    (chunk, words, mayRefuse) =>
      aligner(chunk, words, own).catch((error) => {
        signal.throwIfAborted();
        if (mayRefuse && error instanceof MisfitError) return null;
        const line = `word times come from the sound's energy, since the aligner failed: ${errorText(error)}`;
        if (!logged.has(line)) log(line);
        logged.add(line);
        return { words: timesByEnergy(chunk, words), fillers: [] };
      });

  const listen = async (): Promise<void> => {
    let work = await queue.take();
    // Only now: a short recording needs few recognisers, and each takes most of a second to start.
    if (!work) return;
    const align = alignIn(await mkdtemp(join(folder, 'lane-')));
    const { recognise, stop } = startRecogniser(signal);
    try {
      for (; work; work = await queue.take()) {
        const { index, chunk } = work;
        const heard = await hearChunk(chunk, { recognise, align });
        const fillers = options.fillers ? trueFillers(chunk, heard) : [];
        transcript.add(index, { words: wholeWords(chunk, heard.words, fillers), fillers });
        unheardSec -= endOf(chunk) - chunk.startSec;
        tell();
      }
    } finally {
      await stop();
    }
  };

  const work = [read(), ...Array.from({ length: lanes }, listen)];
  try {
    await Promise.all(work);
    return transcript.written();
  } catch (error) {
    failure.abort(error);
    await Promise.allSettled(work);
    options.signal.throwIfAborted();
    throw error;
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}
