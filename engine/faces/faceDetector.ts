import { loadModel } from '../neural/loadModel.ts';
import { cutOut, inFrame, type View } from './cutOut.ts';
import { distance, type Frame, overlap, type Square } from './frame.ts';

/** A face from its brows to its chin, turned as its eyes are. */
interface Face extends Square {
  /** How sure the detector is, 0 to 1. */
  score: number;
}

export interface FaceDetector {
  /** Every face of the frame, the surest first. */
  findAll(frame: Frame): Promise<Face[]>;
  /** The face at about this place and of about this size: a thirtieth of the work of `findAll`. */
  findNear(frame: Frame, place: Square): Promise<Face | null>;
}

/** The model answers for cells of this many pixels, and takes pictures whose sides are multiples of 32. */
const CELL = 4;
const SIDE_UNIT = 32;
/** The frame's long side for the two looks at it: one size alone misses either small faces or close-ups. */
const LONG_SIDES = [640, 192];
const LEAST_SCORE = 0.45;
/** Where a face is expected, less is enough: it may be turned away or half covered. */
const LEAST_SCORE_NEAR = 0.35;
const NEAR_SIDE = 96;
/** How many face widths the look near a place covers. */
const NEAR_FACES = 3;
const SAME_FACE_OVERLAP = 0.5;

/** Neighbouring cells report the same face; their mean is steadier than the best of them. */
function merged(faces: readonly Face[]): Face[] {
  const groups: Face[][] = [];
  for (const face of faces.toSorted((a, b) => b.score - a.score)) {
    const group = groups.find(([best]) => overlap(best!, face) > SAME_FACE_OVERLAP);
    if (!group) groups.push([face]);
    else if (Math.abs(Math.log(face.size / group[0]!.size)) < 0.3) group.push(face);
  }
  return groups.map((group) => {
    const weight = group.reduce((sum, { score }) => sum + score, 0);
    const mean = (key: keyof Square) => group.reduce((sum, face) => sum + face[key] * face.score, 0) / weight;
    return { ...group[0]!, x: mean('x'), y: mean('y'), size: mean('size') };
  });
}

export async function loadFaceDetector(): Promise<FaceDetector> {
  const model = await loadModel('face-detector.onnx');

  const look = async (frame: Frame, view: View, leastScore: number): Promise<Face[]> => {
    const picture = model.floats(cutOut(frame, view, -1, 1), [1, 3, view.height, view.width]);
    const answer = await model.run({ picture });
    const logits = answer.logits!.data as Float32Array;
    const boxes = answer.boxes!.data as Float32Array;
    const leastLogit = Math.log(leastScore / (1 - leastScore));
    const columns = view.width / CELL;
    const faces: Face[] = [];
    for (let cell = 0; cell < logits.length; cell++) {
      if (logits[cell]! < leastLogit) continue;
      // For each cell: the box's centre, its width and height, then the eyes and four more points.
      const value = (index: number): number => boxes[index * logits.length + cell]!;
      const [column, row] = [((cell % columns) + 0.5) * CELL, (Math.floor(cell / columns) + 0.5) * CELL];
      faces.push({
        ...inFrame(view, column + value(0), row + value(1)),
        size: value(3) * view.step,
        angle: view.angle + Math.atan2(value(7) - value(5), Math.abs(value(6) - value(4))),
        score: 1 / (1 + Math.exp(-logits[cell]!)),
      });
    }
    return faces.filter(({ size }) => size > 0);
  };

  return {
    async findAll(frame) {
      const faces: Face[] = [];
      for (const longSide of LONG_SIDES) {
        const step = Math.max(frame.width, frame.height) / longSide;
        const side = (pixels: number): number => Math.ceil(Math.round(pixels / step) / SIDE_UNIT) * SIDE_UNIT;
        const [width, height] = [side(frame.width), side(frame.height)];
        const view = { x: frame.width / 2, y: frame.height / 2, angle: 0, step, width, height };
        faces.push(...(await look(frame, view, LEAST_SCORE)));
      }
      return merged(faces);
    },
    async findNear(frame, place) {
      const step = (place.size * NEAR_FACES) / NEAR_SIDE;
      const view = { x: place.x, y: place.y, angle: 0, step, width: NEAR_SIDE, height: NEAR_SIDE };
      const near = merged(await look(frame, view, LEAST_SCORE_NEAR)).filter(
        (face) => distance(face, place) < place.size && Math.abs(Math.log2(face.size / place.size)) < 1,
      );
      return near.sort((a, b) => distance(a, place) - distance(b, place))[0] ?? null;
    },
  };
}
