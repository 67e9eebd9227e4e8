import { cutOut } from '../faces/cutOut.ts';
import { joinLikeness, type Likeness } from '../faces/faceDescriptor.ts';
import type { FaceModels } from '../faces/faceModels.ts';
import { overlap, type Square } from '../faces/frame.ts';
import type { Sample } from './readSamples.ts';
import { createSearchWatch } from './searchWatch.ts';

/** One face from sample to sample, until it is lost or the source cuts. Pixels are those of the samples. */
export interface Tracklet {
  samples: { frame: number; x: number; y: number; size: number; mouth: number | null }[];
  /** The detector's mean score. */
  score: number;
  likeness: Likeness | null;
}

export interface FaceTracker {
  /** Takes the samples in order. */
  see(sample: Sample): Promise<void>;
  /** Everything seen since the last call. The next sample may come from anywhere. */
  finish(): Tracklet[];
}

interface LiveFace extends Tracklet {
  box: Square;
  /** Samples since the detector last confirmed it, and how often it has. */
  unchecked: number;
  checks: number;
  missed: number;
  undescribed: number;
  /** The lower face when the mesh was last fitted to it. */
  lips: Float32Array | null;
}

// All periods are in samples, of which a second has about eight.
/** The mesh alone would stay on a hand or a cup that passed the face. */
const CHECK_EVERY = 5;
const DESCRIBE_EVERY = { first: 3, later: 32 };
const FIRST_DESCRIPTIONS = 4;
const MOST_MISSED = 6;
/** Of a crowd only the largest faces are followed. */
const MOST_FACES = 8;
/** Below this many pixels the mesh guesses. */
const LEAST_MESH_SIZE = 24;
const LEAST_NEW_SCORE = 0.5;
const SAME_FACE_OVERLAP = 0.6;

/** Lips that talk change some pixels of the lower face by more than this, of 1; a camera's noise doesn't. */
const LIPS_MOVED = { pixels: 4, by: 0.04 };
const LIPS_SIDE = 16;

const lipsIn = (sample: Sample, { x, y, size }: Square): Float32Array =>
  cutOut(
    sample,
    { x, y: y + size / 4, angle: 0, step: (size * 0.6) / LIPS_SIDE, width: LIPS_SIDE, height: LIPS_SIDE },
    0,
    1,
  ).slice(LIPS_SIDE ** 2, 2 * LIPS_SIDE ** 2);

/** Listeners often sit so still that measuring them again would only give the mesh's own trembling. */
const isUnmoved = ({ lips, box }: LiveFace, sample: Sample): boolean =>
  lips !== null &&
  lipsIn(sample, box).filter((value, i) => Math.abs(value - lips[i]!) > LIPS_MOVED.by).length <
    LIPS_MOVED.pixels;

export function createFaceTracker(models: FaceModels): FaceTracker {
  let live: LiveFace[] = [];
  let ended: LiveFace[] = [];
  const watch = createSearchWatch();

  const endWhere = (test: (face: LiveFace) => boolean): void => {
    const ending = live.filter(test);
    ended.push(...ending);
    live = live.filter((face) => !ending.includes(face));
  };

  /** The mesh carries a face from sample to sample; the detector checks it now and then, and where the mesh fails. */
  const advance = async (face: LiveFace, sample: Sample): Promise<void> => {
    if (face.likeness && isUnmoved(face, sample)) {
      face.samples.push({ ...face.samples.at(-1)!, frame: sample.frame });
      return;
    }
    const meshAt = (place: Square) => (place.size >= LEAST_MESH_SIZE ? models.fitMesh(sample, place) : null);
    const hadMesh = face.samples.at(-1)?.mouth !== null;
    let shape = hadMesh ? await meshAt(face.box) : null;
    // The mesh is exact only on a face in the middle of its picture.
    if (shape && overlap(shape.box, face.box) < 0.85) shape = await meshAt(shape.box);
    let box = shape?.box;
    if (!box || ++face.unchecked >= CHECK_EVERY) {
      const found = await models.findNear(sample, box ?? face.box);
      if (found) {
        face.score += (found.score - face.score) / ++face.checks;
        face.unchecked = 0;
        if (!box || overlap(box, found) < SAME_FACE_OVERLAP) shape = await meshAt(found);
        box = shape && overlap(shape.box, found) >= SAME_FACE_OVERLAP ? shape.box : found;
      } else if (face.unchecked >= CHECK_EVERY + MOST_MISSED) box = undefined;
    }
    face.missed = box ? 0 : face.missed + 1;
    face.lips = box && shape ? lipsIn(sample, box) : null;
    if (!box) return;
    face.box = box;
    face.samples.push({
      frame: sample.frame,
      x: box.x,
      y: box.y,
      size: box.size,
      mouth: shape?.mouth ?? null,
    });

    const described = face.likeness?.count ?? 0;
    const period = described < FIRST_DESCRIPTIONS ? DESCRIBE_EVERY.first : DESCRIBE_EVERY.later;
    if (shape && (described === 0 || ++face.undescribed >= period)) {
      face.likeness = joinLikeness(face.likeness, { mean: await models.describe(sample, box), count: 1 });
      face.undescribed = 0;
    }
  };

  const search = async (sample: Sample): Promise<void> => {
    for (const seen of (await models.findAll(sample)).sort((a, b) => b.size - a.size)) {
      if (live.filter(({ box }) => box.size >= seen.size).length >= MOST_FACES) break;
      if (live.some(({ box }) => overlap(box, seen) > 0.4)) continue;
      // A second, closer look: most false faces don't survive another size.
      const box = await models.findNear(sample, seen);
      if (!box || box.score < LEAST_NEW_SCORE) continue;
      const counts = { unchecked: 0, checks: 1, missed: 0, undescribed: 0 };
      const face = { samples: [], score: box.score, likeness: null, lips: null, box, ...counts };
      await advance(face, sample);
      live.push(face);
    }
  };

  return {
    async see(sample) {
      if (sample.afterCut) {
        endWhere(() => true);
        watch.forget();
      }
      for (const face of live) await advance(face, sample);
      // When two people cross, both tracklets end on the one in front. They are told apart afterwards by their looks.
      const meets = (face: LiveFace): boolean =>
        live.some((other) => other !== face && overlap(face.box, other.box) > SAME_FACE_OVERLAP);
      endWhere((face) => face.missed > MOST_MISSED || meets(face));
      const followed = live.filter(({ missed }) => missed === 0).map(({ box }) => box);
      if (watch.isSearchDue(sample, followed)) await search(sample);
    },
    finish() {
      const all = [...ended, ...live].filter(({ samples }) => samples.length > 0);
      [ended, live] = [[], []];
      watch.forget();
      return all.map(({ samples, score, likeness }) => ({ samples, score, likeness }));
    },
  };
}
