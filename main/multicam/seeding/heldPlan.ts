import { isRec } from '../../../shared/general/typeGuards.ts';
import type { Rig } from '../../../shared/records/multicam.ts';
import type { ProjectDraft } from '../../../shared/records/projectFile.ts';

/** The plan of an opened project file. The page never sees it; it asks for it to be seeded into the work folder. */
export interface HeldPlan {
  text: string;
  owner: string | null;
  /** For each file of each camera: where the project says it is, and where it is if it moved with the project. */
  places: string[][][];
}

/** Null for the project of another mode. */
export const sectionOf = ({ mode, multicam }: ProjectDraft): Record<string, unknown> | null =>
  mode === 'multicam' && isRec(multicam) ? multicam : null;

/** The media ids of each camera. The first version of the section had one for each. */
export function sectionCameraIds(project: ProjectDraft): string[][] {
  const cameras = sectionOf(project)?.cameras;
  return Array.isArray(cameras) ? cameras.map((ids) => [ids].flat()) : [];
}

export const mediaPath = ({ media }: ProjectDraft, wanted: string): string =>
  media.find(({ id }) => id === wanted)?.path ?? '';

export const rigPaths = (project: ProjectDraft): Rig =>
  sectionCameraIds(project).map((ids) => ids.map((id) => mediaPath(project, id)));

export const holdsRig = ({ places }: HeldPlan, rig: Rig): boolean =>
  places.length === rig.length &&
  rig.every(
    (files, index) =>
      files.length === places[index]!.length && files.every((file) => places[index]!.flat().includes(file)),
  );

export function withoutPlan<Project extends ProjectDraft>(project: Project): Project {
  const { plan, ...section } = sectionOf(project) ?? {};
  return plan === undefined ? project : { ...project, multicam: section };
}
