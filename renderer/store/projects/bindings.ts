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
import { CLOSED_MS, closedBeforeOther } from '../../lib/projects/projectTexts.ts';
import { showToast } from '../shell/toast.ts';
import { activeMode, applyLook, liveLook, lookFor, lookSlices, sendActive } from './modeLooks.ts';
import { awaitsChange, disarm, type ProjectBinding, type Written } from './projectBinding.ts';
import { bindingOf, projectLog, useProject } from './useProject.ts';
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

function noteChanges(binding: ProjectBinding): void {
  const { mode } = binding;
  const [slices, look, addedByHost] = [modeSlices(mode), lookSlices(mode), addedByHostOf(mode)];
  const arrivals = modeArrivals(mode);
  const hasArrivals = !sameSlices(binding.arrivals, arrivals);
  // A mode that becomes active, or ceases to be, has not changed its look.
  const lookChanged = binding.look !== null && look !== null && !sameSlices(binding.look, look);
  const hostHasNews = addedByHost !== null && addedByHost !== binding.addedByHost;
  const isChanged =
    binding.slices === null || !sameSlices(binding.slices, slices) || lookChanged || hostHasNews;
  Object.assign(binding, { slices, arrivals, look, addedByHost }, hostHasNews && { force: true, retries: 0 });
  if (isChanged || (hasArrivals && !awaitsChange(binding))) schedule(binding);
}

/** Runs after every change of a store that a project is built from. */
export function check(): void {
  for (const mode of PROJECT_MODES) {
    const binding = bindingOf(mode);
    if (!binding) continue;
    const isReopening = adapterOf(mode)?.isReopening?.();
    if (modeHasWork(mode)) noteChanges(binding);
    else if (!isReopening) {
      if (awaitsChange(binding))
        projectLog.warn('emptied with a change still pending: it is gone with the work', { mode });
      unbind(mode);
    }
  }
}

function retire(binding: ProjectBinding | null): void {
  if (!binding) return;
  disarm(binding);
  binding.failure.takeBack();
}

/** From now on the mode is saved to this file. */
export function bind(binding: ProjectBinding, own: SlotLook): void {
  const { mode } = binding;
  retire(bindingOf(mode));
  useProject.setState(({ bindings, slots }) => ({
    bindings: { ...bindings, [mode]: binding },
    slots: bindLook(slots, mode, activeMode(), liveLook(), own),
  }));
  sendActive();
  check();
  adapterOf(mode)?.onBind?.();
}

/** Binds the mode to a file that holds its present work, and gives it that file's look. */
export function bindOpened(binding: ProjectBinding, own: SlotLook): void {
  const { mode, ids } = binding;
  bind(binding, own);
  if (mode === activeMode()) applyLook(own);
  // Opening is no change: the file is not written until the user makes one.
  disarm(binding);
  Object.assign(binding, presentState(mode, lookFor(mode), ids).written);
}

/** The mode's work goes, and its file is let go of without another write. Whoever waits for that work is told. */
export function unbind(mode: ProjectMode): void {
  workReplaced(mode);
  const binding = bindingOf(mode);
  if (!binding) return;
  retire(binding);
  const { slots, apply } = unbindLook(useProject.getState().slots, mode);
  useProject.setState(({ bindings }) => ({ bindings: { ...bindings, [mode]: null }, slots }));
  if (apply && mode === activeMode()) applyLook(apply);
  sendActive();
  adapterOf(mode)?.onUnbind?.();
}

/** Other work takes the place of the mode's in this very turn: "this recording". A waiting change still goes out. */
export function releaseNow(mode: ProjectMode, other: string): void {
  const binding = bindingOf(mode);
  writeLastState(mode);
  unbind(mode);
  if (binding) showToast(closedBeforeOther(binding.name, other), { ms: CLOSED_MS });
}
