import { overrideKey } from '../../../shared/cuts/wordKeys.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { vocabularyOverrides } from '../../lib/vocabulary/terms.ts';
import { rawWordAt } from '../../lib/words/clipWords.ts';
import { useVocabulary } from '../account/useVocabulary.ts';
import { listSteps } from '../queue/listSteps.ts';
import { useSourceCorrections } from './useSourceCorrections.ts';

/** Corrects a word in the recording that a clip came from, as a step of the mode in which that was done. */
export function correctSourceWord(
  mode: keyof typeof listSteps,
  word: { text: string; start: number },
  corrected: string,
): void {
  const { source } = useSourceCorrections.getState();
  if (!source) return;
  // What was heard, not what the clip reads: the vocabulary would else learn from a correction.
  const said = rawWordAt(source.words, word.start) ?? word;
  const isOpen = () => useSourceCorrections.getState().source?.path === source.path;
  const reads = () => {
    const { overrides } = useSourceCorrections.getState().source ?? source;
    const key = overrideKey(said);
    return overrides[key] ?? vocabularyOverrides([said], useVocabulary.getState().terms)[key];
  };
  // By a redo another recording may be open in Clips, which must not get it.
  const correct = () => (isOpen() ? source.correctWord(said, corrected) : null);
  let takeBack = correct();
  if (!takeBack) return;
  const fixed = reads();
  listSteps[mode].run(UNDO_LABEL.wordFix, {
    do() {
      takeBack ??= correct();
    },
    // Clips may have undone it, or corrected the word again.
    isMoot: (way) => (way === 'undo' ? isOpen() && reads() !== fixed : !isOpen() || reads() === fixed),
    undo() {
      takeBack?.();
      takeBack = null;
    },
  });
}
