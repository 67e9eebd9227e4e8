import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { beginInlineEdit, focusOwningOverlay } from '../../../lib/stage/stageInput.ts';
import styles from './Overlay.module.css';

interface InlineEditProps {
  /** Read once, when the edit begins. */
  text: string;
  label: string;
  /** Enter inserts a line break instead of ending the edit. */
  multiline?: boolean;
  escapeDrops?: boolean;
  /** Called once with the trimmed text and the text at the start; also when the edit goes away unfinished. */
  onDone(typed: string, original: string): void;
}

/** Text of an overlay that is being edited in place. The browser owns its content, so React never draws it. */
export function InlineEdit({ text, label, multiline = false, escapeDrops = false, onDone }: InlineEditProps) {
  const element = useRef<HTMLSpanElement>(null);
  const edit = useRef({ original: text, onDone, isDone: false });
  edit.current.onDone = onDone;

  // biome-ignore lint/correctness/useExhaustiveDependencies: `finish` reads only refs.
  useLayoutEffect(() => {
    const span = element.current!;
    span.textContent = edit.current.original;
    beginInlineEdit(span);
    return () => finish(span.textContent);
  }, []);

  function finish(typed: string): void {
    const { original, isDone } = edit.current;
    edit.current.isDone = true;
    if (!isDone) edit.current.onDone(typed.trim(), original.trim());
  }

  function onKeyDown(event: KeyboardEvent<HTMLSpanElement>): void {
    const ends = event.key === 'Escape' || (event.key === 'Enter' && !multiline);
    if (!ends || event.nativeEvent.isComposing) return;
    event.preventDefault();
    if (event.key === 'Escape' && escapeDrops) finish(edit.current.original);
    focusOwningOverlay(event.currentTarget);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a form field couldn't wrap and flow like the text it replaces.
    <span
      ref={element}
      className={styles.editing}
      role="textbox"
      tabIndex={0}
      aria-label={label}
      aria-multiline={multiline}
      data-commits-on-blur
      spellCheck={false}
      onKeyDown={onKeyDown}
      onBlur={(event) => finish(event.currentTarget.textContent)}
    />
  );
}
