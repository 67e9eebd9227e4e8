/*
 * Builds the context menu for a clicked word and settles which words its actions apply to. The
 * range comes first, since the choice of items depends on whether it covers one word or several.
 */
import { shortcutLabel } from '../keys/shortcutLabels.ts';
import type { ContextMenuItem } from '../menu/menuItem.ts';
import type { SilenceCue } from '../words/silences.ts';

export const WORD_MENU = {
  deleteVideo: 'delete-video',
  deleteText: 'delete-text',
  correct: 'correct',
  revert: 'revert',
  cutSilence: 'cut-silence',
  restoreSilence: 'restore-silence',
} as const;

export interface WordRange {
  from: number;
  to: number;
}

interface ClickedWord {
  index: number;
  selection: WordRange | null;
  /** Cut or hidden. */
  isStruck: boolean;
  silenceBefore: SilenceCue | undefined;
}

function silenceItem({ gap, cut }: SilenceCue): ContextMenuItem {
  const length = `${gap.toFixed(1)}s`;
  return cut
    ? { id: WORD_MENU.restoreSilence, label: `Put the ${length} silence back` }
    : { id: WORD_MENU.cutSilence, label: `Remove the ${length} silence before this` };
}

/** The menu of a word, and the words that it acts on: the selection if the word lies in it. */
export function buildWordMenuItems({ index, selection, isStruck, silenceBefore }: ClickedWord): {
  items: ContextMenuItem[];
  range: WordRange;
} {
  // Both ends count as inside. A click outside the selection ignores it and acts on the clicked
  // word alone.
  const range =
    selection && selection.from <= index && index <= selection.to ? selection : { from: index, to: index };
  // Returns early, so a struck word offers neither deletion nor silence items, yet still reverts
  // the whole range.
  if (isStruck) return { items: [{ id: WORD_MENU.revert, label: 'Revert' }], range };
  const key = shortcutLabel('delete');
  const items: ContextMenuItem[] = [
    { id: WORD_MENU.deleteVideo, label: 'Delete video', hint: key, danger: true },
    { id: WORD_MENU.deleteText, label: 'Delete text only', hint: `⇧${key}` },
  ];
  // A selection of just the clicked word passes too. Correcting and the silence before it make
  // sense for a single word only.
  if (range.from === range.to) {
    items.push({ id: WORD_MENU.correct, label: 'Edit…' });
    if (silenceBefore?.canCut) items.push(silenceItem(silenceBefore));
  }
  return { items, range };
}
