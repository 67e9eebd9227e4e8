// What was seen of the cameras, read back from the plan in one form for the full analysis and the fast cut.
import { hasScores, trustedSampledWide } from '../../../shared/multicam/sampledCut.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { PlacedFile } from '../placement.ts';
import type { FaceStats, ShootPlan } from '../shootPlan.ts';

export const SCORE_SEC = 0.5;
/** Stands in the plan where no mouth was seen. */
export const UNSEEN = -1;

export interface Sights {
  faces: FaceStats[];
  /** How much a camera's liveliest mouth moves in a stretch, about 1 for talking; NaN when none was seen. */
  mouth(camera: number, span: Span): number;
}

/** Null when the cameras haven't been looked at. */
export function sightsOf(plan: ShootPlan): Sights | null {
  const meanSeen = (scores: readonly number[]): number => {
    const seen = scores.filter((score) => score !== UNSEEN);
    return seen.reduce((sum, score) => sum + score, 0) / seen.length;
  };
  const { scores, sampled, faceStats, cameras } = plan;
  if (scores && hasScores(plan)) {
    return {
      faces: cameras.map((_, camera) => faceStats?.[camera] ?? [0, 0, 0]),
      mouth: (camera, { start, end }) =>
        meanSeen(scores[camera]?.slice(Math.round(start / SCORE_SEC), Math.round(end / SCORE_SEC)) ?? []),
    };
  }
  if (!sampled || trustedSampledWide(plan, cameras.length) === null) return null;
  return {
    faces: cameras.map((_, camera) => sampled.cameras[camera]!.faceStats),
    mouth(camera, { start, end }) {
      const own = sampled.cameras[camera]!;
      const middleOf = (index: number) => (own.windows[index]![0] + own.windows[index]![1]) / 2;
      return meanSeen(own.scores.filter((_, index) => middleOf(index) >= start && middleOf(index) < end));
    },
  };
}

/** Without what was seen in files that aren't in step: mouths of other moments would seem to say the words. */
export function sightsInStep({ faces, mouth }: Sights, files: readonly PlacedFile[]): Sights {
  const strays = files.filter((file) => !file.isInStep);
  const isStray = (camera: number, { start, end }: Span): boolean =>
    strays.some((file) => file.camera === camera && file.start < end && file.end > start);
  return { faces, mouth: (camera, span) => (isStray(camera, span) ? Number.NaN : mouth(camera, span)) };
}
