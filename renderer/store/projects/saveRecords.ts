import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import type { MediaIds } from '../../lib/projects/mediaTable.ts';
import { createStandingToast, type StandingToast } from '../shell/toast.ts';

/** The state of a mode that its file is taken to hold. */
export interface Written {
  /** Null: the next write must go out, whatever it holds. */
  key: string | null;
  slices: readonly unknown[] | null;
  arrivals: readonly unknown[];
  look: readonly unknown[] | null;
  addedByHost: unknown;
  ids: MediaIds;
}

/** The autosave of one mode into one file. A write whose record has been replaced meanwhile is skipped. */
export interface ModeSave extends Written {
  timer: ReturnType<typeof setTimeout> | null;
  /** The timer waits to repeat a partial write, not to save a change. */
  retryOnly: boolean;
  retries: number;
  /** Write even when the key is the same. */
  force: boolean;
  /** The tail of the mode's writes, which run one at a time. Never rejects. */
  chain: Promise<void>;
  pending: number;
  failing: boolean;
  failure: StandingToast;
}

const freshSave = (chain = Promise.resolve()): ModeSave => ({
  ...{ key: null, slices: null, arrivals: [], look: null, addedByHost: null, ids: new Map() },
  ...{ timer: null, retryOnly: false, retries: 0, force: false },
  ...{ chain, pending: 0, failing: false, failure: createStandingToast() },
});

const saves = new Map<ProjectMode, ModeSave>();

export function saveOf(mode: ProjectMode): ModeSave {
  const save = saves.get(mode) ?? freshSave();
  saves.set(mode, save);
  return save;
}

/** For another file, or none. The chain goes on, so that writes under way stay in order. */
export function replaceSave(mode: ProjectMode, fields: Partial<ModeSave> = {}): ModeSave {
  const save = { ...freshSave(saveOf(mode).chain), ...fields };
  saves.set(mode, save);
  return save;
}

export const awaitsChange = ({ timer, retryOnly }: ModeSave): boolean => timer !== null && !retryOnly;

/** Cancels the timer; answers whether there was one. */
export function disarm(save: ModeSave): boolean {
  const { timer } = save;
  if (timer !== null) clearTimeout(timer);
  save.timer = null;
  save.retryOnly = false;
  return timer !== null;
}
