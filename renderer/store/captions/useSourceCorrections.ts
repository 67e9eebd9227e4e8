import { create } from 'zustand';
import { EMPTY_EDITS, type TranscriptWord, type WordEdits } from '../../../shared/records/words.ts';
import {
  canCorrectClip,
  editCaptionOverrides,
  type RecordingCorrections,
} from '../../lib/captions/captionWords.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { type Term, vocabularyOverrides } from '../../lib/vocabulary/terms.ts';
import { useVocabulary } from '../account/useVocabulary.ts';

/** The recording that is open in Clips, with its word fixes. */
export interface CorrectedSource {
  path: string;
  words: readonly TranscriptWord[];
  overrides: WordEdits['overrides'];
  /** Answers the way back. */
  correctWord(word: { text: string; start: number }, corrected: string): () => void;
}

/** Clips publishes its recording here, so that Edit can show its word fixes without importing that mode. */
export const useSourceCorrections = create<{ source: CorrectedSource | null }>(() => ({ source: null }));

export const correctionsOf = (source: CorrectedSource, terms: readonly Term[]): RecordingCorrections => ({
  vocab: vocabularyOverrides(source.words, terms),
  overrides: source.overrides,
});

/** The clip with its recording's word fixes as its own, so that the export says what the stage shows. */
export function withRecordingFixes(clip: QueueClip): QueueClip {
  const { source } = useSourceCorrections.getState();
  if (!source || !canCorrectClip(clip, source.path)) return clip;
  const edits = clip.wordEdits ?? EMPTY_EDITS;
  const overrides = editCaptionOverrides(
    edits.overrides,
    correctionsOf(source, useVocabulary.getState().terms),
  );
  return Object.keys(overrides).length > 0 ? { ...clip, wordEdits: { ...edits, overrides } } : clip;
}
