/*
 * Works out the cut spans at each render from the selected highlight's words and the word edits,
 * with no memo here.
 */
import { cutSpans } from '../../../shared/cuts/cutHoles.ts';
import type { Span } from '../../../shared/records/time.ts';
import { useClips } from './useClips.ts';
import { useSelectedWords } from './useSelectedWords.ts';

/** What doesn't play of the selected highlight. */
export function useSelectedHoles(): readonly Span[] {
  const words = useSelectedWords();
  return cutSpans(
    words,
    useClips((state) => state.wordEdits),
  );
}
