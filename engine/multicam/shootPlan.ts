import { readFile, rename, rm, stat, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { isClipsWord } from '../../shared/clips/isClipsWord.ts';
import { cameraFiles } from '../../shared/multicam/cameras.ts';
import { engineCanReadPlan } from '../../shared/multicam/engineCanReadPlan.ts';
import { type FootageFacts, signatureMatchesFootage } from '../../shared/multicam/footage.ts';
import { cameraKey } from '../../shared/multicam/rig.ts';
import { ANALYSIS_FILE } from '../../shared/multicam/workFiles.ts';
import type { AnalysedCamera, CameraSegment, MulticamAnalysis, Rig } from '../../shared/records/multicam.ts';
import type { TimePair } from '../../shared/records/people.ts';
import { PassError } from '../protocol/pass.ts';

export interface PlanSegment extends CameraSegment {
  /** How much faster the file's clock runs than the master's, in millionths. `offsetSec` holds in its middle. */
  driftPpm?: number;
}

export interface ShootCamera extends AnalysedCamera {
  /** Of a camera without segments; those have their own. */
  durationSec?: number;
  driftPpm?: number;
  segments?: PlanSegment[];
}

/** The mean number of faces in a picture, the largest one's height as a fraction of it, and the pictures seen. */
export type FaceStats = [faces: number, relHeight: number, frames: number];

/** Where the one who talks is in the picture, as fractions of it. */
export type SubjectPoint = [masterSec: number, x: number, y: number];

/** "multicam.analysis.json" as the engine writes it. Records by camera are keyed by its index. */
export interface ShootPlan extends Omit<MulticamAnalysis, 'cameras' | 'sampled'> {
  cameras: ShootCamera[];
  /** How loud each camera hears the talk. */
  levelsDb?: number[];
  /** Of a full analysis: how much the liveliest mouth moves in each `SCORE_SEC` of the master. */
  scores?: Record<string, number[]>;
  faceStats?: FaceStats[];
  subjects?: Record<string, SubjectPoint[]>;
  /** Of a fast cut: the same for a few windows only. */
  sampled?: {
    version: 1;
    wide: number;
    cameras: Record<string, { scores: number[]; windows: TimePair[]; faceStats: FaceStats }>;
  };
  autoWide?: number;
}

export async function footageFacts(path: string): Promise<FootageFacts> {
  const { size, mtimeMs } = await stat(path);
  return { name: basename(path), size, mtimeMs };
}

/** The first file of the plan that isn't the one that was analysed any more. */
async function changedFile({ cameras }: ShootPlan): Promise<string | null> {
  for (const { path, signature } of cameras.flatMap<ShootCamera | PlanSegment>((one) => one.segments ?? one))
    if (signature && !signatureMatchesFootage(signature, await footageFacts(path))) return path;
  return null;
}

export async function checkFootage(plan: ShootPlan, stage: string): Promise<void> {
  const path = await changedFile(plan);
  if (path)
    throw new PassError(
      stage,
      `"${basename(path)}" has changed since it was read. Analyse the cameras again.`,
    );
}

/** The saved plan when it is of these cameras in this order. A drive that fails throws, lest paid work be replaced. */
export async function readShootPlan(
  folder: string,
  rig: Rig,
  name = ANALYSIS_FILE,
): Promise<ShootPlan | null> {
  let saved: unknown;
  try {
    saved = JSON.parse(await readFile(join(folder, name), 'utf8'));
  } catch (error) {
    if (error instanceof SyntaxError || (error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw error;
  }
  if (!engineCanReadPlan(saved)) return null;
  const given = saved as Partial<ShootPlan>;
  // A plan may have come from a project file, and nobody has looked at its words.
  const words = (given.words ?? []).filter(isClipsWord);
  const plan = { ...given, words, shots: given.shots ?? [], stages: { ...given.stages } } as ShootPlan;
  const isOfRig =
    plan.cameras.length === rig.length &&
    plan.cameras.every((camera, index) => cameraKey(cameraFiles(camera)) === cameraKey(rig[index]!));
  return isOfRig && plan.masterSpan?.end > 0 ? plan : null;
}

/** The same, unless the footage has changed since. */
export async function reusablePlan(folder: string, rig: Rig, name?: string): Promise<ShootPlan | null> {
  const plan = await readShootPlan(folder, rig, name);
  return plan && !(await changedFile(plan)) ? plan : null;
}

/** Replaces a file in one step. A cancelled run writes nothing: its successor may be at work in the folder already. */
export async function replaceFile(
  path: string,
  data: string | Uint8Array,
  signal: AbortSignal,
): Promise<void> {
  const partial = `${path}.${process.pid}.part`;
  try {
    await writeFile(partial, data, { flush: true, mode: 0o600 });
    signal.throwIfAborted();
    await rename(partial, path);
  } finally {
    await rm(partial, { force: true });
  }
}
