/*
 * Runs the File commands, with the store's busy flag as the lock that keeps them one at a time.
 * Commands enter through run and are dropped while another is busy; paths enter through openPath
 * and wait in a list instead, from which the end of a running command takes the oldest.
 */
import { lumvex } from '../../../bridge/client.ts';
import type { ProjectCommand } from '../../../bridge/records/host.ts';
import { errorText } from '../../../shared/general/errorText.ts';
import { activeMode } from './modeLooks.ts';
import { openProject } from './openProject.ts';
import { newProject } from './replaceWork.ts';
import { save, saveAs } from './saveProject.ts';
import { projectLog, useProject } from './useProject.ts';

const waitingOpens: string[] = [];

/** Runs one File command at a time; one that comes meanwhile is dropped. */
export async function exclusive(command: () => Promise<void>): Promise<void> {
  // No await lies between this check and the next line, so two calls cannot both get past it.
  if (useProject.getState().busy) return;
  useProject.setState({ busy: true });
  try {
    await command();
  } finally {
    useProject.setState({ busy: false });
    // The lock must be free by now, because openPath takes it again. With two paths waiting, the
    // end of the first open starts the second.
    const next = waitingOpens.shift();
    if (next !== undefined)
      openPath(next).catch((error) => projectLog.warn(`waiting open failed: ${errorText(error)}`));
  }
}

const openByPath = (path: string): Promise<void> => openProject(() => lumvex().projectOpenPath(path));

function runCommand(command: ProjectCommand): Promise<void> {
  switch (command.kind) {
    case 'new':
      return newProject(activeMode());
    case 'save':
      return save(activeMode());
    case 'saveAs':
      return saveAs(activeMode());
    case 'open':
      return openProject(() => lumvex().projectOpen());
    case 'openRecent':
      return openByPath(command.path);
  }
}

export const run = (command: ProjectCommand): Promise<void> => exclusive(() => runCommand(command));

/** A file that was dropped or double-clicked waits for its turn instead of being dropped. */
export async function openPath(path: string): Promise<void> {
  if (useProject.getState().busy) waitingOpens.push(path);
  else await exclusive(() => openByPath(path));
}
