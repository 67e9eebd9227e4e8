import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { compileFunction } from 'node:vm';

/** A picture as ffmpeg writes it with `-pix_fmt rgb24`. */
export interface RgbFrame {
  width: number;
  height: number;
  data: Uint8Array;
}

/** A face: its centre and size as fractions of the frame. */
export interface Face {
  x: number;
  y: number;
  w: number;
  h: number;
  /** How sure the detector is, 0 to 1. */
  score: number;
}

/** "accurate" also sees faces from the side and fits closely; "fast" needs a third of the time. */
export type DetectorKind = 'fast' | 'accurate';

export type Detect = (frame: RgbFrame) => Promise<Face[]>;

const MODELS = {
  fast: { net: 'tinyFaceDetector', file: 'tiny_face_detector_model' },
  accurate: { net: 'ssdMobilenetv1', file: 'ssd_mobilenetv1_model' },
} as const;

/** Sides of the square that the fast model looks at: a multiple of 32. */
const FAST_INPUT = 512;
const LEAST_SCORE = { fast: 0.5, accurate: 0.35 } as const;

type FaceApi = typeof import('@vladmandic/face-api');
type Tensors = typeof import('@tensorflow/tfjs-core');

const require = createRequire(import.meta.url);

/**
 * The face package's build for Node asks for all of tfjs, a hundred megabytes of which it needs the core alone, and
 * calls the core's functions as methods of its tensors.
 */
function loadFaceApi(tf: Tensors, file: string): FaceApi {
  const methods = tf.Tensor.prototype as unknown as Record<string, unknown>;
  for (const [name, operation] of Object.entries(tf)) {
    if (typeof operation !== 'function' || !/^[a-z]/.test(name) || name in methods) continue;
    methods[name] = function (this: unknown, ...rest: unknown[]) {
      return (operation as (...all: unknown[]) => unknown)(this, ...rest);
    };
  }
  for (const name of ['as1D', 'as2D', 'as3D', 'as4D']) {
    methods[name] = function (this: { size: number }, ...shape: number[]) {
      return tf.reshape(this as never, shape.length > 0 ? shape : [this.size]);
    };
  }
  const inner = { exports: {} as FaceApi };
  const load = (name: string): unknown => (name === '@tensorflow/tfjs' ? tf : require(name));
  compileFunction(readFileSync(file, 'utf8'), ['require', 'module', 'exports'], { filename: file })(
    load,
    inner,
    inner.exports,
  );
  return inner.exports;
}

/** Loads a detector: a quarter of a second and a hundred megabytes, so not before there are pictures. */
export async function loadDetector(kind: DetectorKind): Promise<Detect> {
  const tf = require('@tensorflow/tfjs-core') as Tensors;
  const wasm = require('@tensorflow/tfjs-backend-wasm') as { setWasmPaths(folder: string): void };
  const file = require.resolve('@vladmandic/face-api/dist/face-api.node-wasm.js');
  const api = loadFaceApi(tf, file);
  wasm.setWasmPaths(`${dirname(require.resolve('@tensorflow/tfjs-backend-wasm'))}/`);
  await tf.setBackend('wasm');

  const { net, file: name } = MODELS[kind];
  const model = join(dirname(file), '../model', name);
  const manifest = JSON.parse(readFileSync(`${model}-weights_manifest.json`, 'utf8')) as [{ weights: never }];
  const weights = new Uint8Array(readFileSync(`${model}.bin`)).buffer;
  api.nets[net].loadFromWeightMap(tf.io.decodeWeights(weights, manifest[0].weights) as never);

  const options =
    kind === 'fast'
      ? new api.TinyFaceDetectorOptions({ inputSize: FAST_INPUT, scoreThreshold: LEAST_SCORE.fast })
      : new api.SsdMobilenetv1Options({ minConfidence: LEAST_SCORE.accurate, maxResults: 20 });
  return async ({ width, height, data }) => {
    const picture = tf.tensor3d(Int32Array.from(data), [height, width, 3], 'int32');
    try {
      const found = await api.detectAllFaces(picture as never, options);
      return found.map(({ score, box }) => ({
        x: (box.x + box.width / 2) / width,
        y: (box.y + box.height / 2) / height,
        w: box.width / width,
        h: box.height / height,
        score,
      }));
    } finally {
      picture.dispose();
    }
  };
}
