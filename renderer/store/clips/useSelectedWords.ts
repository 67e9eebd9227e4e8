import { useShallow } from 'zustand/react/shallow';
import { memoizeLast } from '../../../shared/general/memoizeLast.ts';
import type { TranscriptWord } from '../../../shared/records/words.ts';
import { wordsInClip } from '../../lib/words/clipWords.ts';
import type { ClipsFields } from './clipsState.ts';
import { selectedOf } from './selectors.ts';
import { useClips } from './useClips.ts';

/** Four hours of words are searched once for each change, however many screens ask. */
const within = memoizeLast(wordsInClip<TranscriptWord>);

function selectedWords(state: ClipsFields): readonly TranscriptWord[] {
  const { start = 0, end = 0 } = selectedOf(state) ?? {};
  return within(state.words, start, end);
}

/** The words of the selected highlight; the same list while a dragged edge passes no word. */
export const useSelectedWords = (): readonly TranscriptWord[] => useClips(useShallow(selectedWords));
