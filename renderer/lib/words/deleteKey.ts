import { cutSpans } from '../../../shared/cuts/cutHoles.ts';
import { firstWhere } from '../../../shared/cuts/firstWhere.ts';
import { isHidden, setCut, setHidden } from '../../../shared/cuts/wordEdits.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';
import { selectedWords, type WordKeyPress, type WordSelection } from './wordSelection.ts';

/** Whether a word plays in the clip's pieces. */
export type Plays = (word: TranscriptWord) => boolean;

function leavesAWordPlaying(
  words: readonly TranscriptWord[],
  next: WordEdits,
  plays: Plays | null = null,
  fillerWords = false,
): boolean {
  // Stops at the first kept word: collecting all of them would scan hours of transcript on each key press.
  const stays = (word: TranscriptWord) => !isHidden(next, word) && (!plays || plays(word));
  if (!plays || !fillerWords) return words.some(stays);
  // A cut silence swallows the fillers inside it, although nobody cut those.
  const holes = cutSpans(words, next, true);
  const isSwallowed = (sec: number) => {
    const hole = holes[firstWhere(holes, (span) => span.end >= sec)];
    return !!hole && hole.start <= sec;
  };
  return words.some((word) => stays(word) && !isSwallowed((word.start + word.end) / 2));
}

/** Delete and Backspace over a selection; null when the key does nothing. */
export function applyDeleteKey(
  { key, shiftKey }: WordKeyPress,
  words: readonly TranscriptWord[],
  selection: WordSelection | null,
  edits: WordEdits,
  plays: Plays | null = null,
  fillerWords = false,
): WordEdits | null {
  if (key !== 'Delete' && key !== 'Backspace') return null;
  const picked = selectedWords(words, selection).filter((word) => !isHidden(edits, word));
  if (picked.length === 0) return null;
  const next = (shiftKey ? setHidden : setCut)(edits, picked, true);
  return leavesAWordPlaying(words, next, plays, fillerWords) ? next : null;
}
