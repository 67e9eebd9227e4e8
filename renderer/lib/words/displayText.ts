import { bareWord } from '../../../shared/caption/bareWord.ts';
import { markAfter } from '../../../shared/caption/punctuation.ts';
import { keySet } from '../../../shared/cuts/wordEdits.ts';
import { type KeyedWord, overrideKey } from '../../../shared/cuts/wordKeys.ts';
import type { PreviewWord, WordEdits } from '../../../shared/records/words.ts';

type Overrides = WordEdits['overrides'];

/** A word as it is read: the user's correction, else its own text without the punctuation around it. */
export const displayText = (text: string, override?: string, strip = true): string =>
  override ?? (strip ? bareWord(text) : text);

/** The corrections with one more; an empty text, or the word's own, takes the correction back. */
export function setOverride(overrides: Overrides, word: KeyedWord, corrected: string): Overrides {
  const key = overrideKey(word);
  const { [key]: known, ...rest } = overrides;
  const text = corrected.trim();
  const next = text === '' || text === word.text.trim() ? undefined : text;
  if (next === known) return overrides;
  return next === undefined ? rest : { ...rest, [key]: next };
}

/** The same list when every word reads as it stands. */
function withTexts<W>(
  words: readonly W[],
  overrides: Overrides,
  strip: boolean,
  keyed: (word: W) => KeyedWord,
  change: (word: W, text: string) => W,
): readonly W[] {
  const isCorrected = Object.keys(overrides).length > 0;
  let changed = false;
  const shown = words.map((word) => {
    const own = keyed(word);
    const text = displayText(own.text, isCorrected ? overrides[overrideKey(own)] : undefined, strip);
    if (text === own.text) return word;
    changed = true;
    const read = change(word, text);
    const punctuation = markAfter(own.text);
    return punctuation && !text.endsWith(punctuation) ? { ...read, punctuation } : read;
  });
  return changed ? shown : words;
}

export const applyOverrides = <W extends KeyedWord>(
  words: readonly W[],
  overrides: Overrides,
  { strip = true }: { strip?: boolean } = {},
): readonly W[] =>
  withTexts(
    words,
    overrides,
    strip,
    (word) => word,
    (word, text) => ({ ...word, text }),
  );

const keyedPreview = ({ word, start }: Pick<PreviewWord, 'word' | 'start'>): KeyedWord => ({
  text: word,
  start,
});

export const applyPreviewOverrides = <W extends PreviewWord>(
  words: readonly W[],
  overrides: Overrides,
  { strip = true }: { strip?: boolean } = {},
): readonly W[] =>
  withTexts(words, overrides, strip, keyedPreview, (word, text) => ({ ...word, word: text }));

/** The preview words that are neither cut nor hidden; the same list when that is all of them. */
export function keptPreviewWords<W extends PreviewWord>(words: readonly W[], edits: WordEdits): readonly W[] {
  if (edits.hidden.length + edits.cut.length === 0) return words;
  const hidden = keySet(edits.hidden);
  const cut = keySet(edits.cut);
  const kept = words.filter((word) => {
    const key = overrideKey(keyedPreview(word));
    return !hidden.has(key) && !cut.has(key);
  });
  return kept.length === words.length ? words : kept;
}
