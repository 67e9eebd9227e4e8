import { Worker } from 'node:worker_threads';
import { builtFile } from '../neural/builtFile.ts';
import { switchTelemetryOff } from '../neural/loadModel.ts';
import type { Tracklet } from './faceTracker.ts';
import type { Sample } from './readSamples.ts';

/** A face tracker in a thread of its own. */
export interface TrackerThread {
  /** Answers once the sample before is done, so that decoding goes on meanwhile. Takes the sample's bytes away. */
  see(sample: Sample): Promise<void>;
  finish(): Promise<Tracklet[]>;
  stop(): Promise<void>;
}

export function startTracker(): TrackerThread {
  switchTelemetryOff();
  const worker = new Worker(builtFile('lumvex-engine/trackerWorker.mjs'));
  let waiting: { resolve(answer: Tracklet[]): void; reject(error: unknown): void } | undefined;
  let failure: unknown;
  worker.on('message', (answer) => waiting?.resolve(answer));
  worker.on('error', (error) => {
    failure = error;
    waiting?.reject(error);
  });

  let busy: Promise<Tracklet[]> = Promise.resolve([]);
  const send = async (message: Sample | 'finish'): Promise<void> => {
    await busy;
    if (failure) throw failure;
    busy = new Promise((resolve, reject) => {
      waiting = { resolve, reject };
    });
    // Awaited by the next call; until then a failure must not count as unhandled.
    busy.catch(() => {});
    worker.postMessage(message, message === 'finish' ? [] : [message.data.buffer as ArrayBuffer]);
  };

  return {
    see: send,
    finish: () => send('finish').then(() => busy),
    async stop() {
      // Only an idle thread may be ended: inside a model, or while loading one, it would take the process along.
      await send('finish')
        .then(() => busy)
        .catch(() => {});
      await worker.terminate();
    },
  };
}
