/*
 * Takes the selected highlight's words through three stages: corrections and vocabulary, then the
 * clip's ends and the tightening, then phrases, which also use the recording's onset envelope and
 * the cut holes. The first two are memoized, so moving an end doesn't correct the words again
 * unless the list of words changes.
 */
import { useMemo } from 'react';
import type { CaptionPhrase } from '../../../shared/records/overlays.ts';
import { playedCaptionWords } from '../../lib/captions/captionWords.ts';
import { correctedWords } from '../../lib/clips/correctedWords.ts';
import { useVocabulary } from '../account/useVocabulary.ts';
import { useCaptionPhrases } from '../captions/useCaptionPhrases.ts';
import { useOnsetEnvelope } from '../captions/useOnsetEnvelope.ts';
import { useEditor } from '../editor/useEditor.ts';
import { selectedOf } from './selectors.ts';
import { useClips } from './useClips.ts';
import { useSelectedHoles } from './useSelectedHoles.ts';
import { useSelectedWords } from './useSelectedWords.ts';

/** The words are those of the highlight already. */
const ALL_TIME = { start: -Infinity, end: Infinity };

/** The caption phrases of the selected highlight, in source seconds. */
export function useClipsCaptions(): readonly CaptionPhrase[] {
  const words = useSelectedWords();
  const wordEdits = useClips((state) => state.wordEdits);
  const terms = useVocabulary((state) => state.terms);
  // Without a selection both ends are 0, and the hooks below still run in the same order.
  const { start = 0, end = 0, autoEdited } = useClips(selectedOf) ?? {};
  // For an auto-edited highlight the selector answers 'off' whatever the setting, so changing it
  // renders nothing here.
  const tighten = useEditor((state) => (autoEdited ? 'off' : state.tighten));
  const corrected = useMemo(
    () => correctedWords({ words, wordEdits, terms }, ALL_TIME),
    [words, wordEdits, terms],
  );
  const played = useMemo(
    () => playedCaptionWords(corrected, { start, end }, tighten),
    [corrected, start, end, tighten],
  );
  // A literal in the call below would be a new list at each render.
  const beginsSec = useMemo(() => [start], [start]);
  const envelope = useOnsetEnvelope(useClips((state) => state.sourcePath));
  return useCaptionPhrases(played, envelope, beginsSec, start, useSelectedHoles());
}
