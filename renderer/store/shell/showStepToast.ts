import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import {
  nextStepId,
  redoIn,
  stepRefusal,
  subscribeUndoRouter,
  undoIn,
  type Way,
} from '../../lib/undo/undoRouter.ts';
import { dismissToast, showToast } from './toast.ts';

const WAYS = {
  undo: { label: 'Undo', step: undoIn },
  redo: { label: 'Redo', step: redoIn },
} as const;

interface StepToast {
  mode: ProjectMode;
  way?: Way;
  /** In place of the plain step, for one that also says or selects something. */
  run?(): void;
}

/** Shows why the mode's newest step must wait, and tells whether it must. */
export function sayRefusal(mode: ProjectMode, way: Way): boolean {
  const refusal = stepRefusal(mode, way);
  if (refusal) showToast(refusal, { tone: 'warn' });
  return refusal !== null;
}

let stopWatching = (): void => {};

/**
 * A message that offers to undo, or redo, the mode's newest step. The only way to offer one: it goes as soon as the
 * button would hit another step, and the step stays when the message goes.
 */
export function showStepToast(text: string, { mode, way = 'undo', run }: StepToast): void {
  const { label, step } = WAYS[way];
  const wanted = nextStepId(mode, way);
  const isNext = () => nextStepId(mode, way) === wanted;
  const act = run ?? (() => void (sayRefusal(mode, way) || step(mode)));
  const id = showToast(text, { action: { label, run: () => isNext() && act() } });
  stopWatching();
  stopWatching = subscribeUndoRouter(() => {
    if (isNext()) return;
    stopWatching();
    dismissToast(id);
  });
}
