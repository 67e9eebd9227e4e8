import { PROJECT_MODES, type ProjectMode } from '../../../shared/records/projectFile.ts';
import { bindLook, type SlotLook, unbindLook } from '../../lib/projects/lookSlots.ts';
import { createMediaTable, type MediaIds } from '../../lib/projects/mediaTable.ts';
import {
  adapterOf,
  modeArrivals,
  modeHasWork,
  modeSlices,
  sameSlices,
} from '../../lib/projects/projectAdapter.ts';
import { buildDraft, fileText, projectWriteKey } from '../../lib/projects/projectDraft.ts';
import { flushMode } from './flush.ts';
import { activeMode, applyLook, liveLook, lookFor, lookSlices, sendActive } from './modeLooks.ts';
import { awaitsChange, disarm, type ModeSave, replaceSave, saveOf, type Written } from './saveRecords.ts';
import { bindingOf, type ProjectBinding, projectLog, useProject } from './useProject.ts';
import { workReplaced } from './watchWork.ts';
import { schedule, writeLastState } from './writes.ts';

const addedByHostOf = (mode: ProjectMode): unknown => adapterOf(mode)?.addedByHost?.() ?? null;

/** The mode as it is now, and the text of its draft; null when it has nothing that could be saved. */
export function presentState(
  mode: ProjectMode,
  { look }: SlotLook,
  seed?: MediaIds,
): { written: Written; json: string | null } {
  const media = createMediaTable(seed);
  const draft = buildDraft(mode, look, media);
  const key = draft && projectWriteKey(draft);
  return {
    written: {
      key,
      ids: media.ids(),
      slices: modeSlices(mode),
      arrivals: modeArrivals(mode),
      look: lookSlices(mode),
      addedByHost: addedByHostOf(mode),
    },
    json: draft && key && fileText(draft, key),
  };
}

function noteChanges(mode: ProjectMode, save: ModeSave): void {
  const [slices, look, addedByHost] = [modeSlices(mode), lookSlices(mode), addedByHostOf(mode)];
  const arrivals = modeArrivals(mode);
  const hasArrivals = !sameSlices(save.arrivals, arrivals);
  // A mode that becomes active, or ceases to be, has not changed its look.
  const lookChanged = save.look !== null && look !== null && !sameSlices(save.look, look);
  const hostHasNews = addedByHost !== null && addedByHost !== save.addedByHost;
  const isChanged = save.slices === null || !sameSlices(save.slices, slices) || lookChanged || hostHasNews;
  Object.assign(save, { slices, arrivals, look, addedByHost }, hostHasNews && { force: true, retries: 0 });
  if (isChanged || (hasArrivals && !awaitsChange(save))) schedule(mode);
}

/** Runs after every change of a store that a project is built from. */
export function check(): void {
  for (const mode of PROJECT_MODES) {
    if (!bindingOf(mode)) continue;
    const isReopening = adapterOf(mode)?.isReopening?.();
    if (modeHasWork(mode)) noteChanges(mode, saveOf(mode));
    else if (!isReopening) {
      if (awaitsChange(saveOf(mode)))
        projectLog.warn('emptied with a change still pending: it is gone with the work', { mode });
      unbind(mode);
    }
  }
}

function retire(save: ModeSave): void {
  disarm(save);
  save.failure.takeBack();
}

/** From now on the mode is saved to this file, which holds `written`. */
export function bind(mode: ProjectMode, binding: ProjectBinding, own: SlotLook, written?: Written): void {
  retire(saveOf(mode));
  replaceSave(mode, written);
  useProject.setState(({ bindings, slots }) => ({
    bindings: { ...bindings, [mode]: binding },
    slots: bindLook(slots, mode, activeMode(), liveLook(), own),
  }));
  sendActive();
  check();
  adapterOf(mode)?.onBind?.();
}

/** Binds the mode to a file that holds its present work, and gives it that file's look. */
export function bindOpened(mode: ProjectMode, binding: ProjectBinding, own: SlotLook, ids?: MediaIds): void {
  bind(mode, binding, own);
  if (mode === activeMode()) applyLook(own);
  // Opening is no change: the file is not written until the user makes one.
  disarm(saveOf(mode));
  replaceSave(mode, presentState(mode, lookFor(mode), ids).written);
}

export function unbind(mode: ProjectMode): void {
  retire(saveOf(mode));
  replaceSave(mode);
  const { slots, apply } = unbindLook(useProject.getState().slots, mode);
  useProject.setState(({ bindings }) => ({ bindings: { ...bindings, [mode]: null }, slots }));
  if (apply && mode === activeMode()) applyLook(apply);
  sendActive();
  adapterOf(mode)?.onUnbind?.();
}

/** Lets go of the file at once, because the mode's work is replaced in this very turn; a waiting change still goes out. */
export function releaseNow(mode: ProjectMode): void {
  workReplaced(mode);
  if (!bindingOf(mode)) return;
  writeLastState(mode);
  unbind(mode);
}

/** Saves the mode and lets go of its file. Answers whether no work is lost when it is replaced now. */
export async function releaseMode(mode: ProjectMode): Promise<boolean> {
  if (!bindingOf(mode)) return !modeHasWork(mode);
  const saved = await flushMode(mode);
  unbind(mode);
  return saved;
}
