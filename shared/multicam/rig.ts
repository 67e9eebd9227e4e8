import type { CameraList, Rig } from '../records/multicam.ts';

/** The further files of the cameras that have several, by their lead path. */
export type ExtraFiles = Readonly<Record<string, readonly string[]>>;

export const NO_EXTRA: ExtraFiles = Object.freeze({});

export const extraOf = (extra: ExtraFiles, lead: string): readonly string[] =>
  (Object.hasOwn(extra, lead) && extra[lead]) || [];

export const rigOf = (leads: readonly string[], extra: ExtraFiles): string[][] =>
  leads.map((lead) => [lead, ...extraOf(extra, lead)]);

/** The rig as the bridge takes it: the very list of leads when no camera has further files. */
export const rigArg = (leads: readonly string[], extra: ExtraFiles): CameraList =>
  leads.some((lead) => extraOf(extra, lead).length > 0) ? rigOf(leads, extra) : leads;

export const rigLeads = (rig: Rig): string[] => rig.map(([lead = '']) => lead);

export const rigFiles = (rig: Rig): string[] => rig.flat();

export const isOneFileRig = (rig: Rig): boolean => rig.every((files) => files.length === 1);

/** The paths from which a rig's work folder is found and named. */
export const workdirInputs = (rig: Rig): string[] =>
  isOneFileRig(rig) ? rigLeads(rig) : rigFiles(rig).sort();

/** A camera's identity, whatever the order of its files. */
export const cameraKey = (files: readonly string[]): string => [...new Set(files)].sort().join('\t');

/** A rig's identity, whatever the order of its cameras and their files. */
export const rigKey = (rig: Rig): string => rig.map(cameraKey).sort().join('\n');

export function isPermutation(a: readonly string[], b: readonly string[]): boolean {
  const inA = new Set(a);
  return (
    a.length === b.length &&
    inA.size === a.length &&
    new Set(b).size === b.length &&
    b.every((entry) => inA.has(entry))
  );
}
