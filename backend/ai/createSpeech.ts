import { writeFile } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import type { Cues, CuesJob, HeardSpeech, TranscribeJob } from '../../shared/records/speech.ts';
import { createEngine } from './createEngine.ts';
import { createLanes, type Lanes } from './lanes.ts';

/** A long recording must not hold up a short one. */
const RECOGNISERS = 2;
/** Reading words takes half a second: nobody waits for a recogniser to finish first. */
const READERS = 2;

/** What this service knows about speech. Every piece of work ends at once when its signal does. */
export interface Speech {
  isThere(): boolean;
  /** Transcribes and analyses speech. Every call stops as soon as its abort signal fires. */
  hear(
    sound: Uint8Array,
    job: Omit<TranscribeJob, 'input'>,
    signal: AbortSignal,
  ): Promise<{ heard: HeardSpeech; transcribeMs: number }>;
  findCues(job: CuesJob, signal: AbortSignal): Promise<Cues>;
  /** Stops everything, and settles when nothing of it is left. */
  close(): Promise<void>;
}

export function createSpeech(program: string): Speech {
  const engine = createEngine(program);
  const recognisers = createLanes(RECOGNISERS);
  const readers = createLanes(READERS);
  const closing = new AbortController();
  const running = new Set<Promise<unknown>>();
  let hearing = 0;

  const inLane = async <T>(lanes: Lanes, signal: AbortSignal, work: (stop: AbortSignal) => Promise<T>) => {
    const stop = AbortSignal.any([signal, closing.signal]);
    const run = lanes(stop, () => work(stop));
    running.add(run);
    try {
      return await run;
    } finally {
      running.delete(run);
    }
  };

  return {
    isThere: engine.isThere,
    hear: (sound, job, signal) =>
      inLane(recognisers, signal, async (stop) => {
        const startedAt = performance.now();
        hearing += 1;
        try {
          const heard = await engine.run({
            pass: 'transcribe',
            async job(folder) {
              const input = join(folder, 'sound.m4a');
              await writeFile(input, sound);
              return { input, ...job } satisfies TranscribeJob;
            },
            // The cores are divided between the transcriptions that are running.
            threads: Math.ceil(availableParallelism() / hearing),
            signal: stop,
          });
          return { heard: heard as HeardSpeech, transcribeMs: Math.round(performance.now() - startedAt) };
        } finally {
          hearing -= 1;
        }
      }),
    findCues: (job, signal) =>
      inLane(readers, signal, async (stop) => {
        const cues = await engine.run({ pass: 'cues', job: async () => job, threads: 1, signal: stop });
        return cues as Cues;
      }),
    async close() {
      closing.abort(new Error('the service is closing'));
      await Promise.allSettled(running);
    },
  };
}
