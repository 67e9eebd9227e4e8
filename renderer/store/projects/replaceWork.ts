import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { isOffered, modeLabel } from '../../lib/modes/steps.ts';
import { adapterOf } from '../../lib/projects/projectAdapter.ts';
import { notIncluded } from '../../lib/projects/projectTexts.ts';
import { showToast } from '../shell/toast.ts';
import { chooseAction } from '../shell/useConfirm.ts';
import { unbind } from './bindings.ts';
import { flushMode, hasUnsavedWork } from './flush.ts';
import { saveAs } from './saveProject.ts';
import { bindingOf } from './useProject.ts';
import { workReplaced } from './watchWork.ts';

/** Tells why the mode's work can't be replaced now, if it can't. */
export function isRefused(mode: ProjectMode, command: 'open' | 'new'): boolean {
  const adapter = isOffered(mode) ? adapterOf(mode) : undefined;
  const refusal = adapter ? adapter.refusal(command) : notIncluded(mode);
  if (refusal) showToast(refusal, { tone: 'warn' });
  return refusal !== null;
}

function keepWhatsOpen(mode: ProjectMode) {
  const binding = bindingOf(mode);
  return chooseAction({
    title: "Keep what's open?",
    body: binding
      ? `Its latest changes couldn't be saved to “${binding.name}”.`
      : `What's open in ${modeLabel(mode)} isn't saved in a project file.`,
    confirmLabel: 'Save it…',
    altLabel: 'Discard',
    cancelLabel: 'Cancel',
  });
}

/** True when the mode's work is saved, or the user has given it up. */
export async function mayReplace(mode: ProjectMode): Promise<boolean> {
  if (!(await hasUnsavedWork(mode))) return true;
  const answer = await keepWhatsOpen(mode);
  if (answer !== 'confirm') return answer === 'alt';
  await saveAs(mode);
  return flushMode(mode);
}

export async function newProject(mode: ProjectMode): Promise<void> {
  // Twice: a run may have started while the question was open.
  if (isRefused(mode, 'new') || !(await mayReplace(mode)) || isRefused(mode, 'new')) return;
  // First, so that no step of the reset is saved into the file.
  if (bindingOf(mode)) unbind(mode);
  workReplaced(mode);
  adapterOf(mode)?.reset();
}
