import { sameValue } from '../../../shared/general/sameValue.ts';
import { createCommandSteps } from '../../lib/undo/commandSteps.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { forgetTerm, learnTerm, type Term } from '../../lib/vocabulary/terms.ts';
import { useVocabulary } from '../account/useVocabulary.ts';

export const vocabularySteps = createCommandSteps('clips-vocabulary', () => 'clips');

/**
 * Teaches the vocabulary a correction, as an undo step: a slip would else stay in this and every later recording. A word
 * typed as it was heard, or emptied, is forgotten instead: it would else go on reading as once learned. Answers the way
 * back.
 */
export function learnAsStep(from: string, to: string): () => void {
  const { terms, learn, forget } = useVocabulary.getState();
  const learned = learnTerm(terms, from, to);
  const termIn = (all: readonly Term[]) => all.find((term) => forgetTerm([term], from).length === 0);
  const [known, taught] = [termIn(terms), learned === terms ? undefined : termIn(learned)];
  if (known?.to === taught?.to) return () => {};
  const put = (term: Term | undefined): void => (term ? learn(term.from, term.to) : forget(from));
  function undo(): void {
    // Another correction may have taught it anew.
    if (sameValue(termIn(useVocabulary.getState().terms), taught)) put(known);
  }
  vocabularySteps.run(UNDO_LABEL.wordFix, { do: () => put(taught), undo });
  return undo;
}
