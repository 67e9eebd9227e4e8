/*
 * Names a transcript change by comparing the counts of struck and corrected words; a change in
 * struck words decides first.
 */
import type { WordEdits } from '../../../shared/records/words.ts';
import { UNDO_LABEL, type UndoLabel } from './undoLabels.ts';

const struck = (edits: WordEdits): number => edits.cut.length + edits.hidden.length;
const corrected = (edits: WordEdits): number => Object.keys(edits.overrides).length;

/** What a transcript change is called. */
export function wordEditLabel(before: WordEdits, next: WordEdits): UndoLabel {
  // Cutting one word while restoring another gives 0, so only the corrections decide.
  const more = struck(next) - struck(before);
  if (more > 0) return UNDO_LABEL.wordCut;
  if (more < 0) return UNDO_LABEL.wordRestore;
  return corrected(next) === corrected(before) ? UNDO_LABEL.wordEdit : UNDO_LABEL.wordFix;
}
