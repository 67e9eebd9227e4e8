import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { rawWordAt } from '../../lib/words/clipWords.ts';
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
  // By a redo another recording may be open in Clips, which must not get it.
  const correct = () =>
    useSourceCorrections.getState().source?.path === source.path ? source.correctWord(said, corrected) : null;
  let takeBack = correct();
  if (!takeBack) return;
  listSteps[mode].run(UNDO_LABEL.wordFix, {
    do() {
      takeBack ??= correct();
    },
    undo() {
      takeBack?.();
      takeBack = null;
    },
  });
}
