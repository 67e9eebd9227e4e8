import { create } from 'zustand';
import type { OverlaySnap } from '../../lib/stage/overlayElements.ts';
import { emptyHistory, type UndoHistory } from '../../lib/undo/history.ts';
import { noteChange } from '../../lib/undo/undoRouter.ts';

/** The undo steps of the caption, title and watermark that the editor shows now. */
export const useOverlays = create<{ history: UndoHistory<OverlaySnap> }>(() => ({ history: emptyHistory() }));

/** Another look has become the live one: the steps of the one before would write their old values into it. */
export function replaceOverlayHistory(history: UndoHistory<OverlaySnap> = emptyHistory()): void {
  useOverlays.setState({ history });
  noteChange();
}
