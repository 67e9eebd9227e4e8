import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { listNames } from '../../lib/format/listNames.ts';
import { withKey } from '../../lib/keys/shortcutLabels.ts';
import { isOffered, MODES_IN_ORDER, modeLabel } from '../../lib/modes/steps.ts';
import {
  canRedo,
  canUndo,
  redoIn,
  redoLabel,
  undoIn,
  undoLabel,
  type Way,
} from '../../lib/undo/undoRouter.ts';
import { sayRefusal, showStepToast } from './showStepToast.ts';
import { showToast } from './toast.ts';

/** Undo and redo share one message format, and each message offers the opposite action. */
const WAYS = {
  undo: { word: 'Undo', done: 'Undid', back: 'redo', can: canUndo, labelIn: undoLabel, stepIn: undoIn },
  redo: { word: 'Redo', done: 'Redid', back: 'undo', can: canRedo, labelIn: redoLabel, stepIn: redoIn },
} as const;

function stepWithMessage(way: Way, mode: ProjectMode): boolean {
  const { done, back, labelIn, stepIn } = WAYS[way];
  if (sayRefusal(mode, way)) return true;
  const label = labelIn(mode) ?? 'the last change';
  if (!stepIn(mode)) return false;
  showStepToast(`${done} ${label}`, { mode, way: back, run: () => void stepWithMessage(back, mode) });
  return true;
}

function nothingTo(way: Way, mode: ProjectMode): string {
  // A change of the look can be undone in every mode with a stage, also in one that nobody can enter.
  const others = MODES_IN_ORDER.filter(
    (other) => other !== mode && isOffered(other) && WAYS[way].can(other),
  ).map(modeLabel);
  if (others.length === 0) return way === 'undo' ? 'Nothing to undo yet' : 'Nothing to redo';
  return `Nothing to ${way} in ${modeLabel(mode)} — your ${listNames(others)} changes are still there`;
}

function press(way: Way, mode: ProjectMode): void {
  if (!stepWithMessage(way, mode)) showToast(nothingTo(way, mode));
}

function titleOf(way: Way, mode: ProjectMode): string {
  const { word, can, labelIn } = WAYS[way];
  if (!can(mode)) return nothingTo(way, mode);
  const label = labelIn(mode);
  return withKey(label ? `${word} ${label}` : word, way);
}

type ForMode<Answer> = (mode: ProjectMode) => Answer;

/** For the keys: returns whether there was something to undo. */
export const undoWithMessage: ForMode<boolean> = (mode) => stepWithMessage('undo', mode);
export const redoWithMessage: ForMode<boolean> = (mode) => stepWithMessage('redo', mode);
/** For the buttons: also shows a message when there is nothing to undo. */
export const pressUndo: ForMode<void> = (mode) => press('undo', mode);
export const pressRedo: ForMode<void> = (mode) => press('redo', mode);
export const undoTitle: ForMode<string> = (mode) => titleOf('undo', mode);
export const redoTitle: ForMode<string> = (mode) => titleOf('redo', mode);
