/*
 * Draws the current caption phrase in the chosen look and lights the words of the active group, or
 * draws a sample line when there is no phrase. `CaptionOverlay` takes its keys and animation
 * styles from `useCaptionMotion`, builds the text node with its row ends and hands it to
 * `LookView` inside an `Overlay`. When a correction handler is given, words are drawn by
 * `CaptionWord`, which swaps itself for an `InlineEdit` on a double-click and reports a changed
 * text by the word's start time.
 */
import { useMemo, useState } from 'react';
import { captionBox } from '../../../../shared/caption/lookBox.ts';
import { widestCaption, withRows } from '../../../../shared/caption/withRows.ts';
import type { CaptionPhrase, CaptionPhraseWord } from '../../../../shared/records/overlays.ts';
import { transportFor } from '../../../lib/modes/modeActions.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { LookView } from '../LookView.tsx';
import { InlineEdit } from './InlineEdit.tsx';
import styles from './Overlay.module.css';
import { Overlay } from './Overlay.tsx';
import { useCaptionMotion } from './useCaptionMotion.ts';
import { useRowEnds } from './useRowEnds.ts';

/** `start` is the word's start in caption time. An empty text takes a correction back. */
export type CorrectWord = (start: number, text: string) => void;

const SAMPLE = ['and', 'this', 'is', 'amazing'].map((text) => ({ text, active: text === 'amazing' }));

function CaptionWord({ word, onCorrect }: { word: CaptionPhraseWord; onCorrect: CorrectWord }) {
  const [editing, setEditing] = useState(false);
  const commit = (typed: string, shown: string) => {
    setEditing(false);
    // Leaving the edit without a change sends no correction. An emptied word does differ from what
    // was shown, so it goes out as an empty text.
    if (typed !== shown) onCorrect(word.start, typed);
  };
  const edit = () => {
    // Else the next line comes on while somebody types, and the rest of the word works as shortcuts.
    transportFor(useEditor.getState().mode).pause();
    setEditing(true);
  };
  if (editing) return <InlineEdit escapeDrops label="Caption word" text={word.text} onDone={commit} />;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the transcript offers the same fix by keyboard.
    <span className={styles.fixable} title="Double-click to fix a misheard word" onDoubleClick={edit}>
      {word.text}
    </span>
  );
}

interface CaptionOverlayProps {
  phrase: CaptionPhrase | null;
  captionTime: number;
  playhead: number;
  loading: boolean;
  onCorrectWord: CorrectWord | undefined;
}

export function CaptionOverlay({
  phrase,
  captionTime,
  playhead,
  loading,
  onCorrectWord,
}: CaptionOverlayProps) {
  const look = useEditor((state) => state.caption);
  const { group, lineKey, boxKey, boxStyle, litStyle } = useCaptionMotion(
    look,
    phrase,
    captionTime,
    playhead,
  );
  // Both ends of the group count: `from` 2 and `to` 3 light the third and fourth words.
  const words = phrase?.words.map(({ text }, index) => ({
    text,
    active: group !== null && index >= group.from && index <= group.to,
  }));
  // This depends on the look and the phrase but not on the time, so the row ends hold still while
  // the highlight moves from word to word.
  const widest = useMemo(
    () =>
      widestCaption(
        look,
        (phrase?.words ?? SAMPLE).map(({ text }) => text),
      ),
    [look, phrase],
  );
  const node = withRows(captionBox(look, { words: words ?? SAMPLE }), useRowEnds(widest));
  const { className, style } = node;
  // This return has to stay below the hooks, because React needs them called in the same order on
  // every render.
  if (loading)
    return (
      <Overlay el="caption" box={{ className, style }}>
        <span style={{ opacity: 0.55 }}>Transcribing…</span>
      </Overlay>
    );

  const fixable =
    phrase && onCorrectWord
      ? (index: number) => <CaptionWord word={phrase.words[index]!} onCorrect={onCorrectWord} />
      : undefined;
  return (
    <Overlay
      el="caption"
      ghost={!phrase}
      boxKey={boxKey}
      box={{ className, style: { ...style, ...boxStyle } }}
    >
      <LookView key={lineKey} node={node} litStyle={litStyle} renderWord={fixable} />
    </Overlay>
  );
}
