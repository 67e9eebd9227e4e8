import {
  applyClipEdit,
  type ClipEditSnapshot,
  clipEditSnapshot,
  type EditableClip,
} from '../../lib/queue/clipEdit.ts';
import { createUndoDomain } from '../../lib/undo/createUndoDomain.ts';
import type { UndoHistory } from '../../lib/undo/history.ts';
import type { UndoLabel } from '../../lib/undo/undoLabels.ts';

export type ClipHistory = UndoHistory<ClipEditSnapshot>;

interface Held<C> {
  clips: readonly C[];
  history: ClipHistory;
}

/** A store of clips, and the id of the undo domain that it registers. */
interface ClipHolder<C> {
  mode: 'edit' | 'bulk';
  id: string;
  read(): Held<C>;
  write(held: Held<C>): void;
}

/** The undo steps of a list of clips; each step belongs to one of them. */
export function clipHistory<C extends EditableClip>({ mode, id, read, write }: ClipHolder<C>) {
  const domain = createUndoDomain<ClipEditSnapshot>({
    id,
    mode: () => mode,
    history: () => read().history,
    setHistory: (history) => write({ clips: read().clips, history }),
    // Of the clip that the step names: another one may be selected.
    capture: ({ clipId }) => clipEditSnapshot(read().clips, clipId),
    apply: (snapshot, history) => write({ clips: applyClipEdit(read().clips, snapshot), history }),
  });

  return {
    ...domain,
    begin(clipId: string, label: UndoLabel): ClipHistory {
      const present = clipEditSnapshot(read().clips, clipId);
      return present.isGone ? read().history : domain.begin(present, label);
    },
    edit(clipId: string, label: UndoLabel, write: () => void): void {
      const present = clipEditSnapshot(read().clips, clipId);
      if (!present.isGone) domain.edit(present, label, write);
    },
  };
}
