import {
  descriptorDistance,
  joinLikeness,
  type Likeness,
  OTHER_PERSON,
  SAME_PERSON,
} from '../faces/faceDescriptor.ts';
import type { FaceModels } from '../faces/faceModels.ts';
import { type Frame, overlap, type Square } from '../faces/frame.ts';
import { blended, findPatch, type Patch, patchAt, similarity } from './patch.ts';

/** Somebody as the click found them. */
interface Subject {
  box: Square;
  patch: Patch;
  /** Null as long as no face has been seen. */
  likeness: Likeness | null;
}

/** Answers where the subject is in the next frame, or null. */
type Follower = (frame: Frame, isAcrossCut: boolean) => Promise<Square | null>;

/** How alike a patch must be to the latest one, to the last one that was certain, and across a cut. */
const LEAST_SIMILARITY = { latest: 0.6, certain: 0.3, acrossCut: 0.8 };
const PATCH_RENEWAL = 0.12;
// In samples, of which a second has about eight.
const RECOGNISE_EVERY = 5;
const SEARCH_EVERY = 4;
const ON_FACE_OVERLAP = 0.5;

async function likenessOf(models: FaceModels, frame: Frame, face: Square): Promise<Likeness | null> {
  const shape = await models.fitMesh(frame, face);
  return shape && { mean: await models.describe(frame, shape.box), count: 1 };
}

/** The face under a click, else whatever the click's box holds; null when that is nothing to hold on to. */
export async function subjectAt(models: FaceModels, frame: Frame, click: Square): Promise<Subject | null> {
  const faces = [await models.findNear(frame, click), ...(await models.findAll(frame))];
  const face = faces.find((one) => one && overlap(one, click) >= ON_FACE_OVERLAP / 2);
  // Over the picture's edge even a bare wall has contrast: that of the edge itself.
  const inside = (at: number, length: number): number =>
    Math.min(Math.max(at, click.size / 2), length - click.size / 2);
  const box = face ?? { ...click, x: inside(click.x, frame.width), y: inside(click.y, frame.height) };
  const patch = patchAt(frame, box);
  return patch && { box, patch, likeness: face ? await likenessOf(models, frame, face) : null };
}

/** Follows the face while there is one to see, and its patch of the picture while it is turned away or never found. */
export function createFollower(models: FaceModels, subject: Subject): Follower {
  let { box, patch, likeness } = subject;
  let certain = patch;
  let [missed, unrecognised] = [0, 0];
  /** Set by a cut: the place from before it means nothing. */
  let isAdrift = false;

  /** How unlike the subject a face is; null when that can't be told. */
  const unlike = async (frame: Frame, face: Square): Promise<number | null> => {
    const seen = await likenessOf(models, frame, face);
    const apart = seen && likeness && descriptorDistance(seen.mean, likeness.mean);
    if (seen && (apart === null || apart <= SAME_PERSON)) likeness = joinLikeness(likeness, seen);
    return apart;
  };

  const searchFrame = async (frame: Frame): Promise<Square | null> => {
    let best = { face: null as Square | null, apart: (SAME_PERSON + OTHER_PERSON) / 2 };
    for (const face of await models.findAll(frame)) {
      const apart = await unlike(frame, face);
      if (apart !== null && apart < best.apart) best = { face, apart };
    }
    return best.face;
  };

  const faceNear = async (frame: Frame, guess: Square | null): Promise<Square | null> => {
    const face = await models.findNear(frame, guess ?? box);
    // Without a face to compare with, only one that lies on the patch can be the subject's.
    if (!face || (!likeness && overlap(face, guess ?? box) < ON_FACE_OVERLAP)) return null;
    if (guess && missed === 0 && ++unrecognised < RECOGNISE_EVERY) return face;
    if (((await unlike(frame, face)) ?? 0) > OTHER_PERSON) return null;
    unrecognised = 0;
    return face;
  };

  return async (frame, isAcrossCut) => {
    isAdrift ||= isAcrossCut;
    const match = findPatch(frame, patch, box);
    const seen = patchAt(frame, match);
    const fits =
      similarity(patch, seen) >= (isAdrift ? LEAST_SIMILARITY.acrossCut : LEAST_SIMILARITY.latest) &&
      similarity(certain, seen) >= LEAST_SIMILARITY.certain;
    let face = isAdrift ? null : await faceNear(frame, fits ? match : null);
    if (!face && likeness && (isAdrift || !fits) && missed % SEARCH_EVERY === 0)
      face = await searchFrame(frame);

    if (face) {
      patch = patchAt(frame, face) ?? patch;
      certain = patch;
    } else if (fits && seen) patch = blended(patch, seen, PATCH_RENEWAL);
    else {
      missed += 1;
      return null;
    }
    [box, missed, isAdrift] = [face ?? match, 0, false];
    return box;
  };
}
