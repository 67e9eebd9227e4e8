import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { isOffered, MODES_IN_ORDER, modeLabel } from '../../lib/modes/steps.ts';
import { adapterOf, modeHasWork } from '../../lib/projects/projectAdapter.ts';
import { notIncluded } from '../../lib/projects/projectTexts.ts';
import { showToast } from '../shell/toast.ts';
import { chooseAction } from '../shell/useConfirm.ts';
import { unbind } from './bindings.ts';
import { flushMode, hasUnsavedWork, isSaved } from './flush.ts';
import { save, saveAs } from './saveProject.ts';
import { bindingOf } from './useProject.ts';

/** Tells why the mode's work can't be replaced now, if it can't. */
export function isRefused(mode: ProjectMode, command: 'open' | 'new'): boolean {
  const adapter = isOffered(mode) ? adapterOf(mode) : undefined;
  const refusal = adapter ? adapter.refusal(command) : notIncluded(mode);
  if (refusal) showToast(refusal, { tone: 'warn' });
  return refusal !== null;
}

const list = new Intl.ListFormat('en');

/** Names what would be lost: the work of these modes, and what runs. */
function whatsLost(modes: readonly ProjectMode[], runs: readonly string[]): string {
  const files = modes.flatMap((mode) => bindingOf(mode) ?? []).map(({ name }) => `“${name}”`);
  const others = modes.filter((mode) => !bindingOf(mode)).map(modeLabel);
  return [
    files.length > 0 && `Its latest changes couldn't be saved to ${list.format(files)}.`,
    others.length > 0 && `What's open in ${list.format(others)} isn't saved in a project file.`,
    runs.length > 0 && `Closing the window stops ${list.format(runs)}. What isn't finished isn't charged.`,
  ]
    .filter(Boolean)
    .join(' ');
}

const keepWhatsOpen = (modes: readonly ProjectMode[], runs: readonly string[]) =>
  chooseAction({
    title: "Keep what's open?",
    body: whatsLost(modes, runs),
    cancelLabel: 'Cancel',
    ...(modes.length > 0
      ? { confirmLabel: 'Save it…', altLabel: 'Discard' }
      : { confirmLabel: 'Close anyway', danger: true }),
  });

/** True when the modes' work is saved, or the user has given it up. */
async function mayLose(modes: readonly ProjectMode[], runs: readonly string[] = []): Promise<boolean> {
  const answer = await keepWhatsOpen(modes, runs);
  if (answer !== 'confirm') return answer === 'alt';
  for (const mode of modes) {
    await saveAs(mode);
    if (!(await flushMode(mode))) return false;
  }
  // Two modes with the same video are offered the same name, and that file holds only what was saved last.
  for (const mode of modes.slice(0, -1)) {
    await save(mode);
    if (!(await flushMode(mode))) return false;
  }
  return true;
}

export const mayReplace = async (mode: ProjectMode): Promise<boolean> =>
  !(await hasUnsavedWork(mode)) || mayLose([mode]);

const isLostWithWindow = (mode: ProjectMode): boolean =>
  modeHasWork(mode) && !isSaved(mode) && (bindingOf(mode) !== null || !adapterOf(mode)?.isKept?.());

/** Asks once for all modes, after every save; null when the window can close without a loss. */
export function mayCloseWindow(): Promise<boolean> | null {
  const modes = MODES_IN_ORDER.filter(isLostWithWindow);
  const runs = MODES_IN_ORDER.flatMap((mode) => adapterOf(mode)?.running() ?? []);
  return modes.length + runs.length > 0 ? mayLose(modes, runs) : null;
}

export async function newProject(mode: ProjectMode): Promise<void> {
  // Twice: a run may have started while the question was open.
  if (isRefused(mode, 'new') || !(await mayReplace(mode)) || isRefused(mode, 'new')) return;
  // First, so that no step of the reset is saved into the file.
  unbind(mode);
  adapterOf(mode)?.reset();
}
