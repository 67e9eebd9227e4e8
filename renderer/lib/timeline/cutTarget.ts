import { type CutHole, cutHoles } from '../../../shared/cuts/cutHoles.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';
import type { UndoLabel } from '../undo/undoLabels.ts';

/** Where a transcript's word edits live, and how their undo steps are made. */
export interface CutTarget<Mark = unknown> {
  edits(): WordEdits;
  write(next: WordEdits): void;
  begin(label: UndoLabel): Mark;
  /** Drops the step again when nothing changed since. */
  cancel(mark: Mark): void;
}

/** Stores new edits as one undo step. */
export function commitCutEdits(target: CutTarget, next: WordEdits, label: UndoLabel): void {
  if (next === target.edits()) return;
  const mark = target.begin(label);
  target.write(next);
  target.cancel(mark);
}

/** Dragging an edge never changes a hole's automatic span, so that span names the hole. */
export const holeId = ({ auto }: CutHole): string => `${auto.start}-${auto.end}`;

/** The same hole under other edits; undefined when it is gone. */
export const liveHole = (
  words: readonly TranscriptWord[],
  edits: WordEdits,
  hole: CutHole,
  fillerWords = false,
): CutHole | undefined =>
  cutHoles(words, edits, fillerWords).find(
    ({ auto }) => auto.start === hole.auto.start && auto.end === hole.auto.end,
  );
