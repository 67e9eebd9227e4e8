/*
 * Shows a transcript as one listbox that handles the pointer and keys for all its words. Presses
 * bubble up from the rows and are told apart by their data attributes, and `useWordEditor` holds
 * the selection and the correction. The heard word is lit directly on its element, outside React,
 * so sections report when they have drawn and the light is put back. Rows get a stable `list` and
 * plain numbers, so most changes of the cursor touch few of them.
 */
import { type MouseEvent, useCallback, useId, useLayoutEffect, useMemo, useRef } from 'react';
import { SEEK_ROUNDING_SEC, shownTime } from '../../lib/player/transport.ts';
import { groupParagraphs, paraSlice, speakerChips } from '../../lib/transcript/paragraphs.ts';
import { cuesByIndex, silenceCues } from '../../lib/words/silences.ts';
import { activeIndex, selectedRange } from '../../lib/words/wordSelection.ts';
import { useTransportFrame } from '../timeline/useTransportFrame.ts';
import { ParagraphRow, type WordList, wordId } from './ParagraphRow.tsx';
import styles from './Transcript.module.css';
import { sectionsOf, TranscriptSection } from './TranscriptSection.tsx';
import type { TranscriptProps } from './transcriptProps.ts';
import { useWordEditor } from './useWordEditor.ts';

const READ_TIP = 'Arrow keys move · click a word to jump there';
const EDIT_TIP =
  'Arrow keys move · Shift+arrow selects · Delete cuts it from the video · Shift+Delete hides the caption · Enter fixes a word';

/** The number that the element under the pointer carries in a data attribute. */
function numberAt({ target }: MouseEvent, name: 'word' | 'cue' | 'stamp'): number | null {
  // Only the element pressed is looked at, not its parents. A missing attribute gives null, so
  // that index 0 and second 0 stay valid answers.
  const value = (target as HTMLElement).dataset[name];
  return value === undefined ? null : Number(value);
}

/** The words of a transcript, to be read, selected, cut, hidden, corrected and brought back. */
export function TranscriptBox(props: TranscriptProps) {
  const {
    words,
    edits,
    playback,
    wordTimeAt,
    speakerOf,
    silenceOrigin,
    fillerWords,
    verbatim = false,
  } = props;
  const canEdit = !!props.onEdits;
  const boxId = useId();
  const box = useRef<HTMLDivElement>(null);
  const elementOf = useCallback((index: number) => document.getElementById(wordId(boxId, index)), [boxId]);

  const sections = useMemo(() => {
    const paragraphs = groupParagraphs(words, speakerOf && ((index) => speakerOf(index)?.turnId));
    const chips = speakerOf && speakerChips(paragraphs, speakerOf);
    return sectionsOf(paragraphs.map((paragraph, i) => ({ ...paragraph, chip: chips?.[i] ?? null })));
  }, [words, speakerOf]);
  const cues = useMemo(
    () => cuesByIndex(silenceCues(words, edits, { origin: silenceOrigin, fillerWords })),
    [words, edits, silenceOrigin, fillerWords],
  );

  // The word that is heard is marked on its element, so that playing draws no list again.
  const active = useRef(-1);
  // The element is remembered rather than its index: a section that is drawn again has a new
  // element for the same word, which must be lit afresh.
  const lit = useRef<Element | null>(null);
  const light = useCallback(
    (sec: number) => {
      // The playhead's time is first mapped by `wordTimeAt` where there is one. The small addition
      // keeps a seek that was rounded down from landing on the word before.
      active.current = activeIndex(words, (wordTimeAt?.(sec) ?? sec) + SEEK_ROUNDING_SEC);
      const element = elementOf(active.current);
      if (element === lit.current) return;
      lit.current?.removeAttribute('data-active');
      element?.setAttribute('data-active', '');
      lit.current = element;
    },
    [words, wordTimeAt, elementOf],
  );
  useTransportFrame(playback, light);
  const relight = () => light(shownTime(playback.transport));

  // The heard word is passed as a function, because it changes without a render and a plain number
  // would be stale.
  const editor = useWordEditor(props, cues, () => active.current);
  const range = selectedRange(editor.selection);
  const cursor = editor.selection?.head ?? -1;
  // -1 stands for none, and as no word has that index, rows can compare without a null check.
  const marks = { selFrom: range?.from ?? -1, selTo: range?.to ?? -1, cursor, editing: editor.editing ?? -1 };
  // The section with the cursor is drawn in the same commit, through `isNeeded`, so its word is
  // already in the document when this runs.
  useLayoutEffect(() => {
    elementOf(cursor)?.scrollIntoView({ block: 'nearest' });
  }, [cursor, elementOf]);

  // Lets the callbacks in `list` reach the current editor and props without being dependencies.
  // Otherwise `list` would be new on each render and every drawn row would be redrawn.
  const latest = useRef({ editor, props });
  latest.current = { editor, props };
  const list = useMemo(
    (): WordList => ({
      boxId,
      words,
      edits,
      cues,
      verbatim,
      canEdit,
      onSpeakerClick: (turnId, anchor) => latest.current.props.onSpeakerClick?.(turnId, anchor),
      endCorrection: (index, typed) => latest.current.editor.endCorrection(index, typed),
      focusBox: () => box.current?.focus({ preventScroll: true }),
    }),
    [boxId, words, edits, cues, verbatim, canEdit],
  );

  const onWord = (act: (index: number, event: MouseEvent) => void) => (event: MouseEvent) => {
    const index = numberAt(event, 'word');
    if (index !== null) act(index, event);
  };

  function onClick(event: MouseEvent): void {
    // Cue and stamp sit on different elements, so one click does one of the two at most. Clicks on
    // words are left to the mouse handlers.
    const [cue, startSec] = [numberAt(event, 'cue'), numberAt(event, 'stamp')];
    if (cue !== null) editor.toggleSilence(cue);
    if (startSec !== null) props.onSeek(startSec);
  }

  function onContextMenu(event: MouseEvent): void {
    // A word under the pointer wins over the cursor's word. Where neither applies, the function
    // returns early and the browser's own menu opens.
    const clicked = numberAt(event, 'word');
    // The menu key asks for the menu of the cursor's word.
    const atCursor =
      event.button === -1 && event.target === box.current && elementOf(cursor)?.getBoundingClientRect();
    if (clicked !== null) editor.openMenu(event, clicked);
    else if (atCursor)
      editor.openMenu(
        { clientX: atCursor.left, clientY: atCursor.bottom, buttons: 0, ctrlKey: false },
        cursor,
      );
    else return;
    event.preventDefault();
  }

  return (
    // biome-ignore lint/a11y/useKeyWithMouseEvents: Shift and the arrows extend the selection.
    <div
      ref={box}
      className={styles.box}
      role="listbox"
      tabIndex={0}
      aria-label="Transcript"
      aria-multiselectable
      aria-orientation="horizontal"
      aria-activedescendant={cursor < 0 ? undefined : wordId(boxId, cursor)}
      title={canEdit ? EDIT_TIP : READ_TIP}
      onKeyDown={editor.onKeyDown}
      onMouseDown={onWord((index, event) => editor.pressWord(event, index))}
      onMouseOver={onWord(editor.enterWord)}
      onMouseUp={editor.endDrag}
      onMouseLeave={editor.endDrag}
      onDoubleClick={onWord(editor.correct)}
      onClick={onClick}
      onContextMenu={onContextMenu}
    >
      {sections.map((section) => {
        // Narrows the marks to this section, which tells whether it holds the cursor or the word
        // being corrected and must be drawn even out of sight.
        const inside = paraSlice(section, marks);
        return (
          <TranscriptSection
            key={section.first}
            section={section}
            scroller={box}
            isNeeded={sections.length === 1 || inside.cursor >= 0 || inside.editing >= 0}
            onDrawn={relight}
          >
            {(paragraph) => (
              <ParagraphRow
                key={paragraph.first}
                paragraph={paragraph}
                list={list}
                {...paraSlice(paragraph, marks)}
              />
            )}
          </TranscriptSection>
        );
      })}
    </div>
  );
}
