import { loadModel } from '../neural/loadModel.ts';
import { cutOut } from './cutOut.ts';
import type { Frame, Square } from './frame.ts';

/** 128 numbers that are alike for pictures of the same person. */
type Descriptor = Float32Array;

export type Describe = (frame: Frame, face: Square) => Promise<Descriptor>;

/** Descriptors closer than this show one person; further than the other, two. In between only the place can tell. */
export const SAME_PERSON = 0.48;
export const OTHER_PERSON = 0.62;

const SIDE = 150;
/** The picture that the model was trained on, in face sizes. */
const MARGIN = 1.15;
/** What its training took off red, green and blue. */
const MEAN_COLOUR = [0.4815, 0.4588, 0.409];

export function descriptorDistance(a: Descriptor, b: Descriptor): number {
  let sum = 0;
  for (let i = 0; i < a.length; i++) sum += (a[i]! - b[i]!) ** 2;
  return Math.sqrt(sum);
}

/** The descriptors of several pictures of one person, added up. */
export interface Likeness {
  mean: Descriptor;
  count: number;
}

export function joinLikeness(a: Likeness | null, b: Likeness): Likeness {
  if (!a) return b;
  const count = a.count + b.count;
  return { mean: a.mean.map((value, i) => (value * a.count + b.mean[i]! * b.count) / count), count };
}

export async function loadFaceDescriptor(): Promise<Describe> {
  const model = await loadModel('face-descriptor.onnx');
  return async (frame, face) => {
    const view = { ...face, step: (face.size * MARGIN) / SIDE, width: SIDE, height: SIDE };
    const planes = cutOut(frame, view, 0, 1);
    MEAN_COLOUR.forEach((mean, plane) => {
      for (let at = plane * SIDE * SIDE; at < (plane + 1) * SIDE * SIDE; at++) planes[at]! -= mean;
    });
    const { descriptor } = await model.run({ picture: model.floats(planes, [1, 3, SIDE, SIDE]) });
    return Float32Array.from(descriptor!.data as Float32Array);
  };
}
