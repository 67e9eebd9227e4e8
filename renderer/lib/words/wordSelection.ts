import { firstWhere } from '../../../shared/cuts/firstWhere.ts';

/** Two word indexes, ends included; the head is the one that keys move. */
export interface WordSelection {
  anchor: number;
  head: number;
}

/** What the transcript's keys read of a key event. */
export interface WordKeyPress {
  key: string;
  shiftKey: boolean;
}

export const selectedRange = (selection: WordSelection | null): { from: number; to: number } | null =>
  selection && {
    from: Math.min(selection.anchor, selection.head),
    to: Math.max(selection.anchor, selection.head),
  };

export function selectedWords<W>(words: readonly W[], selection: WordSelection | null): readonly W[] {
  const range = selectedRange(selection);
  return range ? words.slice(range.from, range.to + 1) : [];
}

export const extendTo = (selection: WordSelection | null, index: number): WordSelection => ({
  anchor: selection?.anchor ?? index,
  head: index,
});

/** The word at the playhead: the last one that starts at or before it, −1 when none does. */
export const activeIndex = (words: readonly { start: number }[], sec: number): number =>
  firstWhere(words, (word) => word.start > sec) - 1;

/** What a key does to the selection; null when it does nothing, so that others may take the key. */
export function moveSelection(
  { key, shiftKey }: WordKeyPress,
  selection: WordSelection | null,
  count: number,
  active: number,
): { sel: WordSelection | null } | null {
  if (count === 0) return null;
  if (key === 'Escape') return selection && { sel: null };
  const last = count - 1;
  const from = Math.max(0, active);
  let head: number;
  if (key === 'ArrowRight') head = selection ? Math.min(last, selection.head + 1) : from;
  else if (key === 'ArrowLeft') head = selection ? Math.max(0, selection.head - 1) : from;
  else if (key === 'Home') head = 0;
  else if (key === 'End') head = last;
  else return null;
  return { sel: shiftKey ? extendTo(selection, head) : { anchor: head, head } };
}
