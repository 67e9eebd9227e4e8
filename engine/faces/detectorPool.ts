/*
 * Shares face detectors among concurrent calls, one picture per detector at a time. A call takes a
 * free detector or queues up, and each finished call passes its detector on. They run in worker
 * threads, or as a single one on the calling thread when one is enough or the built worker file
 * doesn't exist.
 */
import { existsSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { Worker } from 'node:worker_threads';
import { type Detect, type DetectorKind, type Face, loadDetector, type RgbFrame } from './detector.ts';

export interface DetectorPool {
  /** Waits for a free detector, then for its answer. */
  detect: Detect;
  close(): void;
}

/** Built beside the engine; where the source runs as it is, one detector works in its own thread. */
const WORKER = fileURLToPath(new URL('./faceWorker.mjs', import.meta.url));

function startWorker(kind: DetectorKind): { detect: Detect; stop(): void } {
  const worker = new Worker(WORKER, { workerData: kind });
  return {
    detect: (frame) =>
      new Promise<Face[]>((resolve, reject) => {
        // Without taking `reject` off again, each answered picture would leave one more error
        // listener on the worker.
        const answer = (faces: Face[]): void => {
          worker.off('error', reject);
          resolve(faces);
        };
        // Answers carry no id: one belongs to this frame because the pool never gives a busy
        // worker another.
        worker.once('message', answer);
        worker.once('error', reject);
        worker.postMessage(frame);
      }),
    stop: () => void worker.terminate(),
  };
}

async function startHere(kind: DetectorKind): Promise<{ detect: Detect; stop(): void }> {
  return { detect: await loadDetector(kind), stop: () => {} };
}

export async function createDetectorPool(kind: DetectorKind, size: number): Promise<DetectorPool> {
  const detectors =
    size > 1 && existsSync(WORKER)
      ? Array.from({ length: size }, () => startWorker(kind))
      : [await startHere(kind)];
  const free = detectors.map(({ detect }) => detect);
  const waiting: ((detect: Detect) => void)[] = [];
  return {
    async detect(frame: RgbFrame) {
      const detect = free.pop() ?? (await new Promise<Detect>((resolve) => waiting.push(resolve)));
      try {
        return await detect(frame);
      } finally {
        // The longest waiting call gets the detector directly, even after a failed picture.
        const next = waiting.shift();
        if (next) next(detect);
        else free.push(detect);
      }
    },
    close() {
      for (const { stop } of detectors) stop();
    },
  };
}
