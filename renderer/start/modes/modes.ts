import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { bulk } from './bulk.tsx';
import { clips } from './clips.tsx';
import { edit } from './edit.tsx';
import type { ModeRecord } from './modeRecord.ts';
import { multicam } from './multicam.tsx';
import { street } from './street.tsx';

/** Every mode, in the order in which they are installed and asked whose a run is. */
export const MODES: Readonly<Record<ProjectMode, ModeRecord>> = { edit, bulk, clips, multicam, street };

export function installModes(): void {
  for (const mode of Object.values(MODES)) mode.install();
}
