/*
 * Turns the cut into caption phrases: the words of the assembled pieces, the sound envelope of the
 * cut and the places where the recording changes all go to the shared phrase hook. The two memos
 * sit at module level, so components that show the same cut share one result.
 */
import { recordingChanges } from '../../../shared/caption/phrases.ts';
import { sourceTimesOnCut } from '../../../shared/caption/sourceTimes.ts';
import { memoizeLast } from '../../../shared/general/memoizeLast.ts';
import type { CaptionPhrase } from '../../../shared/records/overlays.ts';
import { assembledWords } from '../../lib/street/cut/cutWords.ts';
import type { StreetPiece } from '../../lib/street/cut/records.ts';
import { useCaptionPhrases } from '../captions/useCaptionPhrases.ts';
import { useAssembledEnvelope } from '../captions/useOnsetEnvelope.ts';
import { piecesOf } from './streetState.ts';
import { useStreet } from './useStreet.ts';
import { useStreetPieces } from './useStreetPieces.ts';

/** Shared by the stage and the timeline's lanes. */
const wordsOf = memoizeLast((...cut: Parameters<typeof assembledWords>) =>
  sourceTimesOnCut(assembledWords(...cut), cut[0]),
);
/**
 * Pieces are told apart by their interview, so two neighbours from one source count as the same
 * recording.
 */
const changesOf = memoizeLast((pieces: readonly StreetPiece[]) =>
  recordingChanges(pieces, ({ sourceId }) => sourceId),
);

/** The captions of the cut, in its own seconds. */
export function useStreetCaptions(): readonly CaptionPhrase[] {
  // The selector runs on every store change, so the memo must hand back the same array while the
  // cut stands still.
  const words = useStreet((state) => wordsOf(piecesOf(state), state.sources));
  const pieces = useStreetPieces();
  return useCaptionPhrases(words, useAssembledEnvelope(pieces), changesOf(pieces));
}
