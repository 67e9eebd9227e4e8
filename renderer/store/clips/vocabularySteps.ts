import { createCommandSteps } from '../../lib/undo/commandSteps.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { learnTerm } from '../../lib/vocabulary/terms.ts';
import { useVocabulary } from '../account/useVocabulary.ts';

export const vocabularySteps = createCommandSteps('clips-vocabulary', () => 'clips');

/** Teaches the vocabulary a correction, as an undo step: a slip would else stay in this and every later recording. */
export function learnAsStep(from: string, to: string): void {
  const { terms, learn, forget } = useVocabulary.getState();
  const learned = learnTerm(terms, from, to);
  const replaced = terms.find((term) => !learned.includes(term));
  if (learned === terms || replaced?.to === learned.at(-1)?.to) return;
  vocabularySteps.run(UNDO_LABEL.wordFix, {
    do: () => learn(from, to),
    undo: () => (replaced ? learn(replaced.from, replaced.to) : forget(from)),
  });
}
