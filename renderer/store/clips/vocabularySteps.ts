import { createCommandSteps } from '../../lib/undo/commandSteps.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { forgetTerm, learnTerm } from '../../lib/vocabulary/terms.ts';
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
  const teaches = learned !== terms;
  const next = teaches ? learned : forgetTerm(terms, from);
  const replaced = terms.find((term) => !next.includes(term));
  if (next === terms || replaced?.to === to.trim()) return () => {};
  const undo = (): void => (replaced ? learn(replaced.from, replaced.to) : forget(from));
  vocabularySteps.run(UNDO_LABEL.wordFix, { do: () => (teaches ? learn(from, to) : forget(from)), undo });
  return undo;
}
