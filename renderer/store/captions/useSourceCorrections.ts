import { create } from 'zustand';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';

/** The recording that is open in Clips, with its word fixes. */
export interface CorrectedSource {
  path: string;
  words: readonly TranscriptWord[];
  overrides: WordEdits['overrides'];
  correctWord(word: { text: string; start: number }, corrected: string): void;
}

/** Clips publishes its recording here, so that Edit can show its word fixes without importing that mode. */
export const useSourceCorrections = create<{ source: CorrectedSource | null }>(() => ({ source: null }));
