import { create } from 'zustand';
import { bareWord } from '../../../shared/caption/bareWord.ts';
import { overrideKey } from '../../../shared/cuts/wordKeys.ts';
import { memoizeLast } from '../../../shared/general/memoizeLast.ts';
import { sameValue } from '../../../shared/general/sameValue.ts';
import { wholeMs } from '../../../shared/records/time.ts';
import {
  EMPTY_EDITS,
  type PreviewWord,
  type TranscriptWord,
  type WordEdits,
  type WordKey,
} from '../../../shared/records/words.ts';
import {
  type ClipsCorrections,
  canCorrectClip,
  editCaptionOverrides,
} from '../../lib/captions/captionWords.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { type Term, vocabularyOverrides } from '../../lib/vocabulary/terms.ts';
import { sameMs } from '../../lib/words/clipWords.ts';
import { displayText } from '../../lib/words/displayText.ts';
import { useVocabulary } from '../account/useVocabulary.ts';
import { usePreview } from '../previews/usePreview.ts';

/** The recording that is open in Clips, with its word fixes. */
interface CorrectedSource {
  path: string;
  words: readonly TranscriptWord[];
  overrides: WordEdits['overrides'];
  /** Answers the way back; null when the word read so already. */
  correctWord(word: { text: string; start: number }, corrected: string): (() => void) | null;
}

/** Clips publishes its recording here, so that Edit can show its word fixes without importing that mode. */
export const useSourceCorrections = create<{ source: CorrectedSource | null }>(() => ({ source: null }));

/** Of a whole recording, and asked for by each of its clips. */
const vocabularyOf = memoizeLast(vocabularyOverrides);

/**
 * The recording's word fixes, keyed for a clip's own words. Those are found by their start: they were corrected when the
 * clip was handed over, so their texts, and with them their keys, are often others than the recording's.
 */
export const correctionsFor = memoizeLast(
  (
    { path, words, overrides }: CorrectedSource,
    terms: readonly Term[],
    clipWords: readonly PreviewWord[],
  ): ClipsCorrections => {
    const vocab = vocabularyOf(words, terms);
    const shown: Record<WordKey, string> = { ...overrides };
    let at = 0;
    for (const { word, start } of clipWords) {
      while (at < words.length && wholeMs(words[at]!.start) < wholeMs(start)) at++;
      const said = words[at];
      if (!said || !sameMs(said.start, start)) continue;
      at++;
      const key = overrideKey(said);
      const text = displayText(said.text, overrides[key] ?? vocab[key]);
      if (text !== bareWord(word)) shown[overrideKey({ text: word, start })] = text;
    }
    return { clipsSource: path, clipsOverrides: shown, vocab };
  },
);

/**
 * The clip with its recording's word fixes as its own, so that an export and a project say what the stage shows. Of the
 * whole recording's fixes it gets those of its own words.
 */
export function withRecordingFixes(
  clip: QueueClip,
  source = useSourceCorrections.getState().source,
): QueueClip {
  if (!source || !canCorrectClip(clip, source.path)) return clip;
  const edits = clip.wordEdits ?? EMPTY_EDITS;
  const words = usePreview.getState().byClip[clip.id]?.words ?? [];
  const corrections = correctionsFor(source, useVocabulary.getState().terms, words);
  const fixes = editCaptionOverrides({ ...corrections, canCorrect: true, clipOverrides: edits.overrides });
  const overrides = { ...edits.overrides };
  for (const { word, start } of words) {
    const key = overrideKey({ text: word, start });
    if (fixes[key] !== undefined) overrides[key] = fixes[key];
  }
  return sameValue(overrides, edits.overrides) ? clip : { ...clip, wordEdits: { ...edits, overrides } };
}
