import { useMemo } from 'react';
import type { CaptionPhrase } from '../../../shared/records/overlays.ts';
import { clipsCaptionWords } from '../../lib/captions/captionWords.ts';
import { correctedWords } from '../../lib/clips/correctedWords.ts';
import { useVocabulary } from '../account/useVocabulary.ts';
import { useCaptionPhrases } from '../captions/useCaptionPhrases.ts';
import { useOnsetEnvelope } from '../captions/useOnsetEnvelope.ts';
import { useEditor } from '../editor/useEditor.ts';
import { selectedOf } from './selectors.ts';
import { useClips } from './useClips.ts';

/** The caption phrases of the selected highlight, in source seconds. */
export function useClipsCaptions(): readonly CaptionPhrase[] {
  const words = useClips((state) => state.words);
  const wordEdits = useClips((state) => state.wordEdits);
  const terms = useVocabulary((state) => state.terms);
  const highlight = useClips(selectedOf);
  const tighten = useEditor((state) => state.tighten);
  const shown = useMemo(() => {
    if (!highlight) return [];
    const corrected = correctedWords({ words, wordEdits, terms }, highlight);
    return clipsCaptionWords(corrected, highlight, highlight.autoEdited ? 'off' : tighten);
  }, [words, wordEdits, terms, highlight, tighten]);
  return useCaptionPhrases(shown, useOnsetEnvelope(useClips((state) => state.sourcePath)));
}
