import {
  applyClipEdit,
  type ClipEditSnapshot,
  clipEditSnapshot,
  type EditableClip,
  sameClipEdit,
} from '../../lib/queue/clipEdit.ts';
import { pushHistory, redoHistory, type UndoHistory, undoHistory } from '../../lib/undo/history.ts';
import type { UndoLabel } from '../../lib/undo/undoLabels.ts';
import { noteChange, notePush } from '../../lib/undo/undoRouter.ts';

export type ClipHistory = UndoHistory<ClipEditSnapshot>;

interface Held<C> {
  clips: readonly C[];
  history: ClipHistory;
}

/** A store of clips, and the undo domain that it registers. */
interface ClipHolder<C> {
  mode: 'edit' | 'bulk';
  domain: string;
  read(): Held<C>;
  write(held: Held<C>): void;
}

/** The undo steps of a list of clips; each step belongs to one of them. */
export function clipHistory<C extends EditableClip>({ mode, domain, read, write }: ClipHolder<C>) {
  const step = (way: 'undo' | 'redo'): void => {
    const { clips, history } = read();
    const entry = way === 'undo' ? history.past.at(-1) : history.future[0];
    if (!entry) return;
    // Of the clip that the step names: another one may be selected.
    const present = clipEditSnapshot(clips, entry.snap.clipId);
    const stepped = (way === 'undo' ? undoHistory : redoHistory)(history, present)!;
    write({ history: stepped.history, clips: applyClipEdit(clips, stepped.snapshot) });
  };

  return {
    begin(clipId: string, label: UndoLabel): ClipHistory {
      const { clips, history: before } = read();
      const present = clipEditSnapshot(clips, clipId);
      const history = present.isGone ? before : pushHistory(before, present, sameClipEdit, label);
      if (history !== before) {
        write({ clips, history });
        notePush(mode, domain);
      }
      return before;
    },

    cancel(before: ClipHistory): void {
      const { clips, history } = read();
      const top = history.past.at(-1);
      if (history === before || !top) return;
      if (!sameClipEdit(top.snap, clipEditSnapshot(clips, top.snap.clipId))) return;
      write({ clips, history: before });
      noteChange();
    },

    undo: () => step('undo'),
    redo: () => step('redo'),
  };
}
