import { Worker } from 'node:worker_threads';
import { builtFile } from '../neural/builtFile.ts';
import { switchTelemetryOff } from '../neural/loadModel.ts';
import type { Tracklet } from './faceTracker.ts';
import type { Sample } from './readSamples.ts';

/** Without a sample it asks for what the lane has seen. */
export interface TrackerMessage {
  lane: number;
  sample?: Sample;
}

/** A thread with the face models and one face tracker for each lane that sends it samples. */
interface TrackerThread {
  /** Takes the sample's bytes away. Answers at once, unless too many are waiting. */
  see(lane: number, sample: Sample): Promise<void>;
  finish(lane: number): Promise<Tracklet[]>;
  stop(): Promise<void>;
}

/** Enough to keep the decoders going while the models load or search a frame; each holds most of a megabyte. */
const MOST_WAITING = 32;

export function startTrackerThread(): TrackerThread {
  switchTelemetryOff();
  const worker = new Worker(builtFile('lumvex-engine/trackerWorker.mjs'));
  const waiting: { answer: Promise<Tracklet[]>; settle(answer: Tracklet[] | Promise<never>): void }[] = [];
  let failure: unknown;
  worker.on('message', (answer) => waiting.shift()!.settle(answer));
  worker.on('error', (error) => {
    failure = error;
    for (const { settle } of waiting.splice(0)) settle(Promise.reject(error));
  });

  const send = (message: TrackerMessage): Promise<Tracklet[]> => {
    if (failure) throw failure;
    let settle!: (typeof waiting)[number]['settle'];
    const answer = new Promise<Tracklet[]>((resolve) => {
      settle = resolve;
    });
    // Most answers are never awaited: the next call reports the failure.
    answer.catch(() => {});
    waiting.push({ answer, settle });
    worker.postMessage(message, message.sample ? [message.sample.data.buffer as ArrayBuffer] : []);
    return answer;
  };

  return {
    async see(lane, sample) {
      void send({ lane, sample });
      await waiting.at(-MOST_WAITING)?.answer;
    },
    finish: async (lane) => send({ lane }),
    async stop() {
      // Only an idle thread may be ended: inside a model, or while loading one, it would take the process along.
      if (!failure) await send({ lane: 0 }).catch(() => {});
      await worker.terminate();
    },
  };
}
