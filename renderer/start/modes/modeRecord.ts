import type { ComponentType } from 'react';
import type { ProjectAdapter } from '../../lib/projects/projectAdapter.ts';
import type { RunOwner } from '../../lib/runs/routeRunEvent.ts';

/** Everything that the page's frame knows of a mode. */
export interface ModeRecord {
  /** Connects the mode to the keys, the playback and the undo that all modes share; called once at start. */
  install(): void;
  /** The editor screen: the shell with the mode's columns, centre and dock. */
  Screen: ComponentType;
  /** What stands in the title bar while the mode's screen shows. */
  ActionBar: ComponentType;
  /** The mode's settings in the export dialog. */
  ExportRows?: ComponentType;
  /** The mode shows its exports' progress itself, and the single export's card stays away. */
  hasOwnProgress?: true;
  /** Floats above the dock in every mode and on every screen: a run may fail while the user is elsewhere. */
  Alert?: ComponentType;
  /** The store that takes the events of the runs that this mode starts. */
  runs?: RunOwner;
  /** How its work gets into a project file and back. A mode that loads late calls `installProjectAdapter` itself. */
  project?: ProjectAdapter;
}
