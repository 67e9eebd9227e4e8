import { parentPort } from 'node:worker_threads';
import { faceModels } from '../faces/faceModels.ts';
import { createFaceTracker, type FaceTracker } from './faceTracker.ts';
import type { TrackerMessage } from './trackerThread.ts';

// The other end of `startTrackerThread`: answers every message, one after another.
const models = await faceModels();
const trackers = new Map<number, FaceTracker>();
let latest = Promise.resolve();

parentPort!.on('message', ({ lane, sample }: TrackerMessage) => {
  latest = latest.then(async () => {
    const tracker = trackers.get(lane) ?? createFaceTracker(models);
    trackers.set(lane, tracker);
    parentPort!.postMessage(sample ? await tracker.see(sample) : tracker.finish());
  });
});
