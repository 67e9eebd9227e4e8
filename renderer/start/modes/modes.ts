import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { installProjectAdapter, installProjects } from '../../store/projects/installProjects.ts';
import { installHandOvers } from '../handOvers.ts';
import { bulk } from './bulk.tsx';
import { clips } from './clips.tsx';
import { edit } from './edit.tsx';
import type { ModeRecord } from './modeRecord.ts';
import { multicam } from './multicam.tsx';
import { street } from './street.tsx';

/** Every mode, in the order in which they are installed and asked whose a run is. */
export const MODES: Readonly<Record<ProjectMode, ModeRecord>> = { edit, bulk, clips, multicam, street };

export function installModes(): void {
  installProjects();
  for (const [mode, { install, project }] of Object.entries(MODES)) {
    install();
    if (project) installProjectAdapter(mode as ProjectMode, project);
  }
  installHandOvers();
}
