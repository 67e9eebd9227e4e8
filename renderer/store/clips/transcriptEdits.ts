/*
 * Edits the transcript of the open recording: single corrections, whole sets of word edits, and
 * the outcome of automatic editing. Changes that can be undone go through the store's `editClips`
 * with a label, while the bare writer only sets the field. A correction touches two undo sources,
 * Clips and the vocabulary, so both steps are folded into one, and the caller gets a function that
 * still reverses it after later steps.
 */
import { type KeyedWord, overrideKey } from '../../../shared/cuts/wordKeys.ts';
import { sameValue } from '../../../shared/general/sameValue.ts';
import type { Highlight } from '../../../shared/records/clipsProject.ts';
import { secondsBetween } from '../../../shared/records/time.ts';
import type { WordEdits } from '../../../shared/records/words.ts';
import type { AutoEditPatch } from '../../lib/clips/planHighlightsAutoEdit.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { foldStep, nextStepId, stepMark, undoIn } from '../../lib/undo/undoRouter.ts';
import { wordEditLabel } from '../../lib/undo/wordEditLabel.ts';
import { setOverride } from '../../lib/words/displayText.ts';
import { withoutIds } from '../../lib/zooms/zoomList.ts';
import type { GetClips, SetClips } from './clipsState.ts';
import { learnAsStep } from './vocabularySteps.ts';

export interface TranscriptOperations {
  /**
   * The vocabulary learns the correction too. Answers the way back, for the mode in which it was made; null when the
   * word read so already.
   */
  correctWord(word: KeyedWord, corrected: string): (() => void) | null;
  /**
   * Pushes one step, unless `next` is the very object already held. Identity is compared and not
   * content, so an edit that changes nothing should hand back its input.
   */
  setWordEdits(next: WordEdits): void;
  /** Pushes no undo step: its callers push one with `beginClipsEdit` first. */
  writeWordEdits(next: WordEdits): void;
  /**
   * The patches are keyed by highlight id; a highlight without one stays the same object.
   */
  applyAutoEdit(result: { wordEdits: WordEdits; highlights: ReadonlyMap<string, AutoEditPatch> }): void;
}

/**
 * A millisecond of tolerance: a start moved from 12 to 12.0005 counts as unmoved, one moved to
 * 12.002 as moved.
 */
const differs = (a: number, b: number): boolean => Math.abs(secondsBetween(a, b)) > 0.001;

/**
 * Once `userEdited` is true it stays so; otherwise it turns true when the patch moves either end.
 */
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
  }

  return {
    writeWordEdits,

    correctWord(word, corrected) {
      const { wordEdits, hash } = get();
      const key = overrideKey(word);
      const fixed = setOverride(wordEdits.overrides, word, corrected);
      // Both are taken before anything is written: the mark bounds what is folded, and `before`
      // tells later whether a step was made at all.
      const [mark, before] = [stepMark(), nextStepId('clips', 'undo')];
      // Reads the word edits anew at each call, so that the way back, run much later, replaces the
      // overrides without losing other word edits made since.
      const put = (overrides: WordEdits['overrides']): void =>
        get().editClips(UNDO_LABEL.wordFix, () => writeWordEdits({ ...get().wordEdits, overrides }));
      put(fixed);
      const unlearn = learnAsStep(word.text, corrected);
      foldStep('clips', mark, UNDO_LABEL.wordFix);
      const made = nextStepId('clips', 'undo');
      if (made === before) return null;
      return () => {
        if (nextStepId('clips', 'undo') === made) return void undoIn('clips');
        // Clips has other steps since, or another recording: only what this correction wrote goes back.
        unlearn();
        // Puts back the one override, and only while it still holds what was written here: a word
        // corrected to “the” and later to “then” keeps “then”. A word that had no override before
        // loses the key altogether.
        const { [key]: present, ...rest } = get().wordEdits.overrides;
        const known = wordEdits.overrides[key];
        if (get().hash === hash && present === fixed[key])
          put(known === undefined ? rest : { ...rest, [key]: known });
      };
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
      // Where nothing was found only the marks of automatic editing are new, which nobody could see go.
      const played = (list: readonly Highlight[]) =>
        list.map(({ start, end, zooms }) => ({ start, end, zooms: withoutIds(zooms) }));
      // Zooms are compared without their ids, since equal zooms under other ids play the same.
      const isSame =
        sameValue(wordEdits, get().wordEdits) && sameValue(played(highlights), played(get().highlights));
      const put = (): void => set({ wordEdits, highlights });
      if (isSame) put();
      else get().editClips(UNDO_LABEL.autoEdit, put);
    },
  };
}
