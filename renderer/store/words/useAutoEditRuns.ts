import { create } from 'zustand';
import { without } from '../../../shared/general/without.ts';

/** Why nothing else can be done to a clip meanwhile. */
export const AUTO_EDITING = 'Auto-editing…';

interface AutoEditRunsState {
  /** The clips and highlights that an automatic edit works on. */
  running: Readonly<Record<string, true>>;
  /** How far a run over several highlights is. */
  batch: { done: number; total: number } | null;
}

export const useAutoEditRuns = create<AutoEditRunsState>(() => ({ running: {}, batch: null }));

export const setRunning = (id: string, on: boolean): void =>
  useAutoEditRuns.setState(({ running }) => ({
    running: on ? { ...running, [id]: true } : without(running, [id]),
  }));

export const autoEditCovers = (ids: readonly string[]): boolean =>
  ids.some((id) => id in useAutoEditRuns.getState().running);
