import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { writeLastState } from '../projects/writes.ts';
import { showStepToast } from '../shell/showStepToast.ts';
import { forgetClipCaches, keepClipCaches } from './clipCaches.ts';
import { listSteps } from './listSteps.ts';

interface ClipList<C> {
  clips(): readonly C[];
  removeClip(id: string): void;
  restoreClip(clip: C, at: number): void;
  /** Why the list must stay as it is now. */
  refusal?(): string | null;
}

/** Takes a video out of its list. An undo puts it back where it stood, with all its edits and what was heard in it. */
export function removeVideo<C extends { id: string; name: string }>(
  mode: keyof typeof listSteps,
  id: string,
  { clips, removeClip, restoreClip, refusal }: ClipList<C>,
): void {
  const at = clips().findIndex((clip) => clip.id === id);
  let removed = clips()[at];
  if (!removed) return;
  listSteps[mode].run(UNDO_LABEL.videoRemove, {
    do() {
      removed = clips().find((clip) => clip.id === id) ?? removed;
      // A project without a video is never written: what changed just before would be lost with the next one opened.
      if (clips().length === 1) writeLastState(mode);
      removeClip(id);
      // For as long as an undo can bring the video back: what was heard may have been paid for.
      keepClipCaches(id);
    },
    refusal,
    undo: () => restoreClip(removed!, at),
    forget: () => forgetClipCaches([id]),
  });
  showStepToast(`Removed ${removed.name}`, { mode });
}
