import { isMainThread } from 'node:worker_threads';
import type { Tensor } from 'onnxruntime-node';
import { builtFile } from './builtFile.ts';

export type { Tensor };

interface Model {
  readonly inputNames: readonly string[];
  readonly outputNames: readonly string[];
  /** Blocks the calling thread while it computes: to use several cores, load the model in several workers. */
  run(inputs: Record<string, Tensor>): Promise<Record<string, Tensor>>;
  floats(values: Float32Array, shape: readonly number[]): Tensor;
  integers(values: readonly number[], shape: readonly number[]): Tensor;
  flag(value: boolean): Tensor;
  release(): Promise<void>;
}

/**
 * Without this the runtime keeps a device id in the user's cache folder and reports to its maker. A worker thread
 * has only a copy of the environment, so the main thread must call this before it starts one that loads a model.
 */
export function switchTelemetryOff(): void {
  if (isMainThread) process.env.ORT_DISABLE_TELEMETRY = '1';
  else if (process.env.ORT_DISABLE_TELEMETRY !== '1')
    throw new Error('switchTelemetryOff() must be called before a worker thread is started.');
}

/**
 * One of the files that `scripts/models.mjs` lists, ready to run on one core. `keepsMemory`: what a run needed is
 * kept for the next, which is faster for inputs of one size and wasteful for large ones of many sizes.
 */
export async function loadModel(file: string, { keepsMemory = true } = {}): Promise<Model> {
  switchTelemetryOff();
  const { InferenceSession, Tensor } = await import('onnxruntime-node');
  const session = await InferenceSession.create(builtFile(`models/${file}`), {
    // The runtime's own threads would spin while they wait, and count against nobody's budget.
    intraOpNumThreads: 1,
    interOpNumThreads: 1,
    enableCpuMemArena: keepsMemory,
    enableMemPattern: keepsMemory,
    logSeverityLevel: 3,
  });
  return {
    inputNames: session.inputNames,
    outputNames: session.outputNames,
    run: (inputs) => session.run(inputs),
    floats: (values, shape) => new Tensor('float32', values, shape),
    integers: (values, shape) => new Tensor('int64', BigInt64Array.from(values, BigInt), shape),
    flag: (value) => new Tensor('bool', [value], [1]),
    release: () => session.release(),
  };
}
