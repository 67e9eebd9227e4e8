import { loadModel } from '../neural/loadModel.ts';
import { cutOut, inFrame } from './cutOut.ts';
import { distance, type Frame, type Square } from './frame.ts';

interface FaceShape {
  /** The face's box as the detector would give it. */
  box: Square;
  /** The gap between the lips as a fraction of the face's height. */
  mouth: number;
}

/** Fits a mesh of 468 points to the face at about this place; null when it sees none there. */
export type FitMesh = (frame: Frame, place: Square) => Promise<FaceShape | null>;

const SIDE = 192;
/** The model expects a quarter of the face's size as a margin on every side. */
const MARGIN = 1.5;
const [FOREHEAD, CHIN, LEFT_CHEEK, RIGHT_CHEEK, LEFT_EYE, RIGHT_EYE] = [10, 152, 234, 454, 33, 263];
/** Pairs of points on the inner edge of the upper and the lower lip. */
const LIPS = [
  [82, 87],
  [13, 14],
  [312, 317],
] as const;

export async function loadFaceMesh(): Promise<FitMesh> {
  const model = await loadModel('face-mesh.onnx');
  return async (frame, place) => {
    const view = { ...place, step: (place.size * MARGIN) / SIDE, width: SIDE, height: SIDE };
    const answer = await model.run({ picture: model.floats(cutOut(frame, view, 0, 1), [1, 3, SIDE, SIDE]) });
    if ((answer.logit!.data as Float32Array)[0]! < 0) return null;
    const points = answer.points!.data as Float32Array;
    const point = (index: number) => inFrame(view, points[index * 3]!, points[index * 3 + 1]!);

    const height = distance(point(FOREHEAD), point(CHIN));
    const outline = [FOREHEAD, CHIN, LEFT_CHEEK, RIGHT_CHEEK].map(point);
    const [left, right] = [point(LEFT_EYE), point(RIGHT_EYE)];
    const gaps = LIPS.reduce((sum, [upper, lower]) => sum + distance(point(upper), point(lower)), 0);
    return {
      box: {
        x: outline.reduce((sum, { x }) => sum + x, 0) / outline.length,
        y: outline.reduce((sum, { y }) => sum + y, 0) / outline.length,
        size: height,
        angle: Math.atan2(right.y - left.y, right.x - left.x),
      },
      mouth: gaps / LIPS.length / height,
    };
  };
}
