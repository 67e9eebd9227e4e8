import { PROJECT_MODES, type ProjectMode } from '../../../shared/records/projectFile.ts';
import { createEpoch } from '../../lib/runs/createEpoch.ts';

const epochs = new Map(PROJECT_MODES.map((mode) => [mode, createEpoch()]));

/** Another project, or an empty one, takes the place of what is open in the mode. */
export const workReplaced = (mode: ProjectMode): void => void epochs.get(mode)!.next();

/** For whatever waits. The returned test holds while the mode's work is the one that it began with. */
export const watchWork = (mode: ProjectMode): (() => boolean) => epochs.get(mode)!.watch();
