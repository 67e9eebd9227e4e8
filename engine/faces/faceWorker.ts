import { parentPort, workerData } from 'node:worker_threads';
import { type DetectorKind, loadDetector, type RgbFrame } from './detector.ts';

/** A thread that answers each picture with its faces, in order. */
const detect = loadDetector(workerData as DetectorKind);
parentPort?.on('message', async (frame: RgbFrame) => parentPort?.postMessage(await (await detect)(frame)));
