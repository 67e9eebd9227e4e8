import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { type AutoEditSummary, autoEditToast } from '../../lib/autoEdit/autoEditToast.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { foldStep, nextStepId, stepMark } from '../../lib/undo/undoRouter.ts';
import { showStepToast } from '../shell/showStepToast.ts';
import { showToast } from '../shell/toast.ts';
import { restoreOverlay } from '../stage/overlayEdits.ts';

/** The language in which the service is asked for false starts and moments. */
export const CUES_LANGUAGE = 'English';
export const CLIP_CHANGED = 'Auto-edit stopped: the clip changed';

/** Runs `write`, switches caption and title on, joins it all into one undo step and says what was done. */
export function commitAutoEdit(mode: ProjectMode, summary: AutoEditSummary, write: () => void): void {
  const [mark, before] = [stepMark(), nextStepId(mode, 'undo')];
  const hasStep = () => nextStepId(mode, 'undo') !== before;
  write();
  // Without a step it found the cuts again that were there already.
  const text = autoEditToast(hasStep() ? summary : { ...summary, removed: 0, seconds: 0, zooms: 0 });
  restoreOverlay('caption', { mode });
  restoreOverlay('title', { mode });
  foldStep(mode, mark, UNDO_LABEL.autoEdit);
  if (hasStep()) showStepToast(text, { mode });
  else showToast(text);
}
