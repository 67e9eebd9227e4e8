import { useMemo } from 'react';
import { withSourceTimes } from '../../../shared/caption/sourceTimes.ts';
import type { CaptionPhrase } from '../../../shared/records/overlays.ts';
import { clipsCaptionWords } from '../../lib/captions/captionWords.ts';
import { correctedWords } from '../../lib/clips/correctedWords.ts';
import { useVocabulary } from '../account/useVocabulary.ts';
import { useCaptionPhrases } from '../captions/useCaptionPhrases.ts';
import { useOnsetEnvelope } from '../captions/useOnsetEnvelope.ts';
import { useEditor } from '../editor/useEditor.ts';
import { selectedOf } from './selectors.ts';
import { useClips } from './useClips.ts';
import { useSelectedWords } from './useSelectedWords.ts';

/** The words are those of the highlight already. */
const ALL_TIME = { start: -Infinity, end: Infinity };

/** The caption phrases of the selected highlight, in source seconds. */
export function useClipsCaptions(): readonly CaptionPhrase[] {
  const words = useSelectedWords();
  const wordEdits = useClips((state) => state.wordEdits);
  const terms = useVocabulary((state) => state.terms);
  const isAutoEdited = useClips((state) => selectedOf(state)?.autoEdited);
  const tighten = useEditor((state) => (isAutoEdited ? 'off' : state.tighten));
  const shown = useMemo(
    () =>
      withSourceTimes(
        clipsCaptionWords(correctedWords({ words, wordEdits, terms }, ALL_TIME), ALL_TIME, tighten),
      ),
    [words, wordEdits, terms, tighten],
  );
  return useCaptionPhrases(shown, useOnsetEnvelope(useClips((state) => state.sourcePath)));
}
