/*
 * Chooses what the dock shows by the first condition that matches, so a run in progress hides the
 * shots even when a cut already exists.
 */
import { type DockStatus, quiet, ready } from '../../timeline/dockStatus.ts';

export function multicamDockState(cameraCount: number, hasShots: boolean, status: string): DockStatus {
  if (cameraCount === 0) return quiet('no-source', 'Drop two or more cameras to see the cut.');
  if (status === 'analyzing') return quiet('analyzing', 'Analysing the cameras…');
  if (status === 'rendering') return quiet('analyzing', 'Making the episode…');
  return hasShots ? ready() : quiet('no-source', 'Analyse the cameras to see the cut.');
}
