import { stepMark, subscribeUndoRouter } from '../../lib/undo/undoRouter.ts';
import { dismissToast, showToast, type ToastAction } from './toast.ts';

let stopWatching = (): void => {};

/** A message whose button acts on the newest undo step. It goes with the next step, which the button would else hit. */
export function showStepToast(text: string, action: ToastAction): void {
  const id = showToast(text, { action });
  const mark = stepMark();
  stopWatching();
  stopWatching = subscribeUndoRouter(() => {
    if (stepMark() === mark) return;
    stopWatching();
    dismissToast(id);
  });
}
