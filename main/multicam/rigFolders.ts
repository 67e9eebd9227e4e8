import { join, resolve } from 'node:path';
import { workdirInputs } from '../../shared/multicam/rig.ts';
import { ANALYSIS_FILE } from '../../shared/multicam/workFiles.ts';
import type { Rig } from '../../shared/records/multicam.ts';
import { existingMulticamWorkdir, multicamWorkdirFor } from '../engine/multicamFolders.ts';

/** Where each rig keeps its plan, its previews and its master. */
export const createRigFolders = (userData: string) => ({
  /** Holds the work folders of all footage that isn't on a drive of its own. */
  root: join(userData, 'multicam'),
  /** Holds the episodes that were handed to Clips. No sweep touches it: Clips' projects point there. */
  episodes: join(userData, 'episodes'),
  /** The existing folder, or the place for a new one. */
  rigWorkdir: (rig: Rig): string => multicamWorkdirFor(workdirInputs(rig), userData),
  /** Never blocks on the footage's drive. The folder may be empty or missing. */
  existingRigWorkdir: (rig: Rig): Promise<string | null> =>
    existingMulticamWorkdir(workdirInputs(rig), userData),
});

export type RigFolders = ReturnType<typeof createRigFolders>;

export const planPathOf = (folder: string): string => join(folder, ANALYSIS_FILE);

export const masterPathOf = (folder: string): string => resolve(folder, 'master.mp4');
