import type { KeyedWord } from '../../../shared/cuts/wordKeys.ts';
import type { Highlight } from '../../../shared/records/clipsProject.ts';
import { secondsBetween } from '../../../shared/records/time.ts';
import type { WordEdits } from '../../../shared/records/words.ts';
import type { AutoEditPatch } from '../../lib/clips/planHighlightsAutoEdit.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { wordEditLabel } from '../../lib/undo/wordEditLabel.ts';
import { setOverride } from '../../lib/words/displayText.ts';
import { useVocabulary } from '../account/useVocabulary.ts';
import type { GetClips, SetClips } from './clipsState.ts';

export interface TranscriptOperations {
  /** The vocabulary learns the correction too. */
  correctWord(word: KeyedWord, corrected: string): void;
  setWordEdits(next: WordEdits): void;
  /** Pushes no undo step: its callers push one with `beginClipsEdit` first. */
  writeWordEdits(next: WordEdits): void;
  applyAutoEdit(result: { wordEdits: WordEdits; highlights: ReadonlyMap<string, AutoEditPatch> }): void;
}

const differs = (a: number, b: number): boolean => Math.abs(secondsBetween(a, b)) > 0.001;

const autoEdited = (highlight: Highlight, patch: AutoEditPatch): Highlight => ({
  ...highlight,
  ...patch,
  autoEdited: true,
  userEdited:
    highlight.userEdited || differs(highlight.start, patch.start) || differs(highlight.end, patch.end),
});

export function transcriptOperations(set: SetClips, get: GetClips): TranscriptOperations {
  function writeWordEdits(wordEdits: WordEdits): void {
    set({ wordEdits });
    get().persist();
  }

  return {
    writeWordEdits,

    correctWord(word, corrected) {
      const { wordEdits, beginClipsEdit } = get();
      beginClipsEdit(UNDO_LABEL.wordFix);
      writeWordEdits({ ...wordEdits, overrides: setOverride(wordEdits.overrides, word, corrected) });
      useVocabulary.getState().learn(word.text, corrected);
    },

    setWordEdits(next) {
      const { wordEdits, editClips } = get();
      if (next !== wordEdits) editClips(wordEditLabel(wordEdits, next), () => writeWordEdits(next));
    },

    applyAutoEdit({ wordEdits, highlights: patches }) {
      const highlights = get().highlights.map((highlight) => {
        const patch = patches.get(highlight.id);
        return patch ? autoEdited(highlight, patch) : highlight;
      });
      get().editClips(UNDO_LABEL.autoEdit, () => set({ wordEdits, highlights }));
      get().persist();
    },
  };
}
