import { parentPort } from 'node:worker_threads';
import { faceModels } from '../faces/faceModels.ts';
import { createFaceTracker } from './faceTracker.ts';
import type { Sample } from './readSamples.ts';

// The other end of `startTracker`. It sends one message at a time and waits for the answer.
const tracker = createFaceTracker(await faceModels());
parentPort!.on('message', async (sample: Sample | 'finish') => {
  parentPort!.postMessage(sample === 'finish' ? tracker.finish() : await tracker.see(sample));
});
