import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { seekArgs } from '../../shared/media/seekArgs.ts';
import type { Span } from '../../shared/records/time.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { type Ffmpeg, fileUrl } from '../ffmpeg/ffmpeg.ts';
import { type HeardWord, recognise } from './pocketsphinx.ts';
import { writeSentences } from './sentences.ts';
import { createSplitter, SAMPLE_RATE, type Stretch } from './stretches.ts';
import { createWorkQueue } from './workQueue.ts';

export interface Sound {
  /** A file with sound. */
  path: string;
  /** The index of the stream in the file, as the probe tells it. */
  stream: number;
  /** The part to listen to, in seconds of the file. */
  span: Span;
}

export interface TranscribeOptions {
  ffmpeg: Ffmpeg;
  signal: AbortSignal;
  /** How many stretches may be listened to at once. */
  threads: number;
  /** An existing folder for the sound on its way to the recogniser. */
  workFolder: string;
  /** The fraction heard so far, and the transcript up to the first stretch that is still missing. */
  onProgress?: (heard: number, transcript: () => TranscriptWord[]) => void;
}

const MAX_STRETCH_SEC = 40;
/** Shorter ones give the recogniser too little to get used to a voice. */
const MIN_STRETCH_SEC = 8;
/** Stretches for one process: loading its model takes as long as listening to two seconds. */
const BUNDLE = 3;

/** A short recording is cut finer, so that it keeps every thread busy as well. */
const longestStretch = (durationSec: number, threads: number): number =>
  Math.round(Math.min(MAX_STRETCH_SEC, Math.max(MIN_STRETCH_SEC, (durationSec / threads) * 1.2)));

/** Reads the sound as the recogniser wants it: 16-bit samples, one channel, `SAMPLE_RATE` a second. */
export const readSound = (
  { path, stream, span }: Sound,
  ffmpeg: Ffmpeg,
  signal: AbortSignal,
  onData: (chunk: Buffer) => void | Promise<void>,
): Promise<void> => {
  const part = [...seekArgs(span.start), '-t', String(span.end - span.start)];
  // Sound that begins late or has gaps would else move forward.
  const even = `aresample=${SAMPLE_RATE}:async=1:first_pts=0`;
  const form = ['-af', even, '-ac', '1', '-f', 's16le', 'pipe:1'];
  return ffmpeg.run([...part, '-i', fileUrl(path), '-map', `0:${stream}`, ...form], { signal, onData });
};

interface Waiting {
  name: string;
  startSec: number;
  endSec: number;
}

/** What has been heard of each stretch, which come back in any order. */
function createTranscript() {
  const names: string[] = [];
  const heard = new Map<string, HeardWord[]>();
  return {
    /** The name of the next stretch. */
    expect(): string {
      names.push(String(names.length).padStart(6, '0'));
      return names.at(-1) ?? '';
    },
    add(name: string, words: readonly HeardWord[], fromSec: number): void {
      heard.set(
        name,
        words.map((word) => ({ ...word, start: word.start + fromSec, end: word.end + fromSec })),
      );
    },
    /** Up to the first stretch that is still missing. */
    written(): TranscriptWord[] {
      const missing = names.findIndex((name) => !heard.has(name));
      const whole = missing < 0 ? names : names.slice(0, missing);
      return writeSentences(whole.flatMap((name) => heard.get(name) ?? []));
    },
  };
}

/** The words said in a recording, in seconds of the file. They never overlap, and silence has none. */
export async function transcribe(sound: Sound, options: TranscribeOptions): Promise<TranscriptWord[]> {
  const { ffmpeg, threads, onProgress } = options;
  const durationSec = sound.span.end - sound.span.start;
  const failure = new AbortController();
  const signal = AbortSignal.any([options.signal, failure.signal]);
  const folder = await mkdtemp(join(options.workFolder, 'speech-'));
  // Hours of sound must not pile up on the disk.
  const queue = createWorkQueue<Waiting>(threads * BUNDLE, signal);
  const transcript = createTranscript();
  let heardSec = 0;

  const read = async (): Promise<void> => {
    const maxSec = longestStretch(durationSec, threads);
    const splitter = createSplitter({ minSec: maxSec * 0.7, maxSec });
    const put = async (stretches: readonly Stretch[]): Promise<void> => {
      for (const { samples, startSec, endSec } of stretches) {
        const name = transcript.expect();
        await writeFile(join(folder, `${name}.raw`), samples);
        await queue.put({ name, startSec, endSec });
      }
    };
    await readSound(sound, ffmpeg, signal, (chunk) => put(splitter.take(chunk)));
    await put(splitter.end());
    queue.close();
  };

  const listen = async (): Promise<void> => {
    for (;;) {
      const bundle = await queue.take((waiting) => Math.min(BUNDLE, Math.ceil(waiting / threads)));
      if (bundle.length === 0) return;
      const names = bundle.map(({ name }) => name);
      await recognise(folder, names, signal, ({ name, words }) => {
        const { startSec, endSec } = bundle[names.indexOf(name)]!;
        transcript.add(name, words, sound.span.start + startSec);
        heardSec += endSec - startSec;
        onProgress?.(Math.min(1, heardSec / durationSec), transcript.written);
      });
      await Promise.all(names.map((name) => rm(join(folder, `${name}.raw`))));
    }
  };

  const work = [read(), ...Array.from({ length: threads }, listen)];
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
