import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { flushPatiently } from '../../lib/flush/flushRegistry.ts';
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

/** Names what would be lost of these modes' work; `more` is said after it. */
function whatsLost(modes: readonly ProjectMode[], more: string): string {
  const files = modes.flatMap((mode) => bindingOf(mode) ?? []).map(({ name }) => `“${name}”`);
  const others = modes.filter((mode) => !bindingOf(mode)).map(modeLabel);
  return [
    files.length > 0 && `Its latest changes couldn't be saved to ${list.format(files)}.`,
    others.length > 0 && `What's open in ${list.format(others)} isn't saved in a project file.`,
    more,
  ]
    .filter(Boolean)
    .join(' ');
}

const keepWhatsOpen = (modes: readonly ProjectMode[], more: string) =>
  chooseAction({
    title: "Keep what's open?",
    body: whatsLost(modes, more),
    cancelLabel: 'Cancel',
    ...(modes.length > 0
      ? { confirmLabel: 'Save it…', altLabel: 'Discard' }
      : { confirmLabel: 'Close anyway', danger: true }),
  });

/** True when the modes' work is saved, or the user has given it up. */
async function mayLose(modes: readonly ProjectMode[], more = ''): Promise<boolean> {
  const answer = await keepWhatsOpen(modes, more);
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

const modesToLose = (): ProjectMode[] => MODES_IN_ORDER.filter(isLostWithWindow);

/** Asks once for all modes, after every save; null when the window can close without a loss. */
export function mayCloseWindow(): Promise<boolean> | null {
  const modes = modesToLose();
  const runs = MODES_IN_ORDER.flatMap((mode) => adapterOf(mode)?.running() ?? []);
  const stopped = `Closing the window stops ${list.format(runs)}. What isn't finished isn't charged.`;
  return modes.length + runs.length > 0 ? mayLose(modes, runs.length > 0 ? stopped : '') : null;
}

/** Asks before another account signs in, but not about what runs: that goes on. */
export async function mayChangeAccount(): Promise<boolean> {
  await flushPatiently();
  const modes = modesToLose();
  return modes.length === 0 || mayLose(modes, 'Another account starts with an empty window.');
}

export async function newProject(mode: ProjectMode): Promise<void> {
  // Twice: a run may have started while the question was open.
  if (isRefused(mode, 'new') || !(await mayReplace(mode)) || isRefused(mode, 'new')) return;
  // First, so that no step of the reset is saved into the file.
  unbind(mode);
  adapterOf(mode)?.reset();
}
