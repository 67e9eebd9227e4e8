import { create } from 'zustand';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { rlog } from '../../lib/log/rlog.ts';
import { emptyLookSlots, type LookSlots } from '../../lib/projects/lookSlots.ts';
import type { ProjectBinding } from './projectBinding.ts';

interface ProjectState {
  bindings: Readonly<Record<ProjectMode, ProjectBinding | null>>;
  slots: LookSlots;
  /** A File command is running, its dialogs included. */
  busy: boolean;
  /** How many projects have been opened. */
  opens: number;
}

export const useProject = create<ProjectState>(() => ({
  bindings: { edit: null, bulk: null, multicam: null, clips: null, street: null },
  slots: emptyLookSlots(),
  busy: false,
  opens: 0,
}));

export const bindingOf = (mode: ProjectMode): ProjectBinding | null => useProject.getState().bindings[mode];

export const openBindings = (): ProjectBinding[] =>
  Object.values(useProject.getState().bindings).filter((binding) => binding !== null);

export const projectLog = rlog('project');
