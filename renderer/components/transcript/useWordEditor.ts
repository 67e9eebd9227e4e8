/*
 * Turns the keys, presses, drags, menu picks and timeline asks of a word list into a selection, a
 * seek or new edits. It holds just the selection, the index of the word open for correction and a
 * drag flag; edits come in as props and go out through onEdits, so a change shows once the caller
 * passes the new edits back. A drag needs pressWord, enterWord and endDrag in that order. Without
 * onEdits the words can still be selected and sought, but nothing is struck, restored or opened.
 */
import { type KeyboardEvent, type MouseEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { isHidden, restore } from '../../../shared/cuts/wordEdits.ts';
import type { WordEdits } from '../../../shared/records/words.ts';
import { openContextMenu } from '../../lib/menu/openContextMenu.ts';
import { isPlainPress } from '../../lib/pointer/pointerDrag.ts';
import { commitOpenEditor } from '../../lib/transcript/commitOpenEditor.ts';
import { takeTranscriptAsk, transcriptAsk } from '../../lib/transcript/transcriptAsk.ts';
import { buildWordMenuItems, WORD_MENU, type WordRange } from '../../lib/transcript/wordMenu.ts';
import { applyDeleteKey } from '../../lib/words/deleteKey.ts';
import { applySilenceCue, type SilenceCue } from '../../lib/words/silences.ts';
import { commitCorrection } from '../../lib/words/wordCorrector.ts';
import {
  extendTo,
  moveSelection,
  selectedRange,
  type WordKeyPress,
  type WordSelection,
} from '../../lib/words/wordSelection.ts';
import type { TranscriptProps } from './transcriptProps.ts';

const only = (index: number): WordSelection => ({ anchor: index, head: index });

/** The selection and the open correction of a word list, and what its keys, presses and menu do. */
export function useWordEditor(
  props: TranscriptProps,
  cues: ReadonlyMap<number, SilenceCue>,
  activeWord: () => number,
) {
  const { words, edits, onEdits, onSeek, onSeekWord, plays, pieces, fillerWords, askBox } = props;
  const [held, setSelection] = useState<WordSelection | null>(null);
  const [editing, setEditing] = useState<number | null>(null);
  const isDragging = useRef(false);
  // The list may have become shorter under it.
  const selection = held && Math.max(held.anchor, held.head) < words.length ? held : null;

  const isStruck = (index: number) => isHidden(edits, words[index]!);
  const seekTo = (index: number) => (onSeekWord ? onSeekWord(words[index]!) : onSeek(words[index]!.start));
  // Null, or the very object that came in, counts as no change and doesn't reach onEdits.
  const store = (next: WordEdits | null) => next && next !== edits && onEdits?.(next);
  // Both ends are inclusive, hence the + 1: from 2 to 4 passes words 2, 3 and 4.
  const bringBack = ({ from, to }: WordRange) =>
    store(restore(edits, words.slice(from, to + 1), words, fillerWords));
  const toggleSilence = (index: number) => store(applySilenceCue(words, index, edits, pieces, fillerWords));
  const correct = (index: number) => onEdits && setEditing(index);

  // Returns whether the key was used. A falsy answer of applyDeleteKey, or a list without onEdits,
  // leaves the selection alone and the key to the browser.
  function strike(press: WordKeyPress, picked: WordSelection | null): boolean {
    const next = onEdits && applyDeleteKey(press, words, picked, edits, plays, fillerWords);
    if (!next) return false;
    store(next);
    setSelection(null);
    return true;
  }

  // Movement is tried first, then Enter or F2 on a selection, and what remains goes to strike. A
  // true result makes onKeyDown prevent the browser's default.
  function takeKey(event: KeyboardEvent): boolean {
    const moved = moveSelection(event, selection, words.length, activeWord());
    if (moved) {
      setSelection(moved.sel);
      if (moved.sel) seekTo(moved.sel.head);
      return true;
    }
    if (!selection || (event.key !== 'Enter' && event.key !== 'F2')) return strike(event, selection);
    // A range counts by its head alone: with anchor 2 and head 5, Enter restores or opens word 5.
    const { head } = selection;
    if (isStruck(head)) bringBack({ from: head, to: head });
    else correct(head);
    return true;
  }

  // An id that none of the branches names ends as a made-up Delete press over the range, with
  // Shift for deleteText.
  function pickItem(id: string, range: WordRange): void {
    if (id === WORD_MENU.correct) correct(range.from);
    else if (id === WORD_MENU.revert) bringBack(range);
    else if (id === WORD_MENU.cutSilence || id === WORD_MENU.restoreSilence) toggleSilence(range.from);
    else
      strike(
        { key: 'Delete', shiftKey: id === WORD_MENU.deleteText },
        { anchor: range.from, head: range.to },
      );
  }
  // The edits may change while the menu is open.
  const latestPick = useRef(pickItem);
  latestPick.current = pickItem;

  // An effect event, so the single subscription below still sees the current words and editing.
  const takeAsk = useEffectEvent(() => {
    const taken = askBox && takeTranscriptAsk(transcriptAsk.asked(), askBox, words, performance.now());
    if (!taken) return;
    transcriptAsk.clear();
    if (taken.index < 0) return;
    // Another word's open correction is committed before this one replaces it; asking for the word
    // already open leaves its field alone.
    if (editing !== taken.index) commitOpenEditor();
    setSelection(only(taken.index));
    correct(taken.index);
  });
  // The first call picks up an ask made before this list was mounted, which no notification would
  // repeat.
  useEffect(() => {
    takeAsk();
    return transcriptAsk.subscribe(() => takeAsk());
  }, []);

  return {
    selection,
    editing: onEdits ? editing : null,
    correct,
    toggleSilence,

    onKeyDown(event: KeyboardEvent): void {
      if (takeKey(event)) event.preventDefault();
    },

    pressWord(event: MouseEvent, index: number): void {
      if (!isPlainPress(event)) return;
      // Pressing a struck word restores it without seeking. In a list without onEdits the press
      // only seeks.
      if (onEdits && isStruck(index)) {
        bringBack({ from: index, to: index });
        return;
      }
      if (!isStruck(index)) {
        isDragging.current = true;
        setSelection(event.shiftKey ? extendTo(selection, index) : only(index));
      }
      seekTo(index);
    },

    enterWord(index: number): void {
      if (isDragging.current) setSelection((now) => extendTo(now, index));
    },

    endDrag(): void {
      isDragging.current = false;
    },

    openMenu(at: Parameters<typeof openContextMenu>[0], index: number): void {
      if (!onEdits) return;
      const picked = selectedRange(selection);
      const clicked = { index, selection: picked, isStruck: isStruck(index), silenceBefore: cues.get(index) };
      const { items, range } = buildWordMenuItems(clicked);
      // The range is compared by identity: a menu built for the selected range keeps it, any other
      // selects the clicked word.
      if (openContextMenu(at, items, (id) => latestPick.current(id, range)) && range !== picked)
        setSelection(only(index));
    },

    /** Null leaves the word as it was. */
    endCorrection(index: number, typed: string | null): void {
      // A late end must not close a newer correction: if word 7 is open when word 3 ends, 7 stays
      // open.
      setEditing((open) => (open === index ? null : open));
      if (typed !== null) store(commitCorrection(edits, words[index]!, typed));
    },
  };
}
