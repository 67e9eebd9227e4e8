/*
 * Records edits of the spoken words as undo steps. Corrections by time are first traced from the
 * cut back to a word of an interview, then take the same path as any other word edit.
 */
import { cuttableFloor } from '../../../shared/cuts/tighten.ts';
import { cutAllGaps } from '../../../shared/cuts/wordEdits.ts';
import { patched } from '../../../shared/general/patched.ts';
import type { WordEdits } from '../../../shared/records/words.ts';
import { sourceWordAt } from '../../lib/street/cut/cutWords.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { setOverride } from '../../lib/words/displayText.ts';
import { recordStep } from './recordStep.ts';
import { piecesOf, sourceOf, sourcesWith, street } from './streetState.ts';

export const setWordEdits = (sourceId: string, edits: WordEdits): void =>
  recordStep(UNDO_LABEL.streetWords, { sources: sourcesWith(sourceId, { edits }) });

/** Corrects the word that starts at a second of the cut. */
export function correctWordAt(masterSec: number, text: string): void {
  // The cut's time is not the interview's: in a piece that starts at 0.5, the word at second 1 is
  // found at 0.5. Where no word is found, no step is recorded.
  const found = sourceWordAt(piecesOf(street()), street().sources, masterSec);
  if (!found) return;
  const { edits } = sourceOf(found.sourceId)!;
  setWordEdits(found.sourceId, { ...edits, overrides: setOverride(edits.overrides, found.word, text) });
}

/**
 * One step covers all interviews, so a single undo brings every silence back.
 */
export const cutAllSilences = (floorSec: number = cuttableFloor()): void =>
  recordStep(UNDO_LABEL.streetSilences, {
    sources: street().sources.map((source) =>
      patched(source, { edits: cutAllGaps(source.edits, source.words, floorSec) }),
    ),
  });
