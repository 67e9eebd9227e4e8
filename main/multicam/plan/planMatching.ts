// Whether a saved plan belongs to a rig, and in which order.
import { isListOf, isRec, isStr } from '../../../shared/general/typeGuards.ts';
import { cameraFiles } from '../../../shared/multicam/cameras.ts';
import { type PlanCamera, planFootageChanged, type RigFacts } from '../../../shared/multicam/footage.ts';
import { cameraKey } from '../../../shared/multicam/rig.ts';
import type { MulticamAnalysis, Rig } from '../../../shared/records/multicam.ts';

const signedFile = (file: unknown) => {
  const { path, signature } = isRec(file) ? file : {};
  return { path: isStr(path) ? path : '', signature: isStr(signature) ? signature : '' };
};

/** Null when the plan has no list of cameras. */
export function planCameras(plan: unknown): PlanCamera[] | null {
  if (!isRec(plan) || !isListOf(plan.cameras, isRec)) return null;
  return plan.cameras.map((camera) => ({
    ...signedFile(camera),
    ...(Array.isArray(camera.segments) && { segments: camera.segments.map(signedFile) }),
  }));
}

/** For each camera of the plan, the index of the rig's camera with the same files; null when they don't pair up. */
export function matchPlanToRig(cameras: readonly PlanCamera[] | null, rig: Rig): number[] | null {
  if (cameras?.length !== rig.length) return null;
  const keys = rig.map(cameraKey);
  const match = cameras.map((camera) => keys.indexOf(cameraKey(cameraFiles(camera))));
  return match.includes(-1) || new Set(match).size < rig.length ? null : match;
}

/** The analysis with each camera under its lead path, by which the page knows it. */
export function leadAnalysis(analysis: MulticamAnalysis | null, rig: Rig): MulticamAnalysis | null {
  const leads = matchPlanToRig(analysis?.cameras ?? null, rig)?.map((index) => rig[index]![0]!);
  if (!analysis || !leads) return null;
  if (analysis.cameras.every(({ path }, index) => path === leads[index])) return analysis;
  return {
    ...analysis,
    cameras: analysis.cameras.map((camera, index) => ({ ...camera, path: leads[index]! })),
  };
}

/** The rig in the order of a plan that the engine would reuse; null when it would start anew. */
export function reusableOrder(rig: Rig, cameras: readonly PlanCamera[] | null, facts: RigFacts): Rig | null {
  const match = matchPlanToRig(cameras, rig);
  return cameras && match && !planFootageChanged(cameras, facts, 'ignored')
    ? match.map((index) => rig[index]!)
    : null;
}
