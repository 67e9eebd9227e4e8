import { useLayoutEffect, useRef } from 'react';
import { correctorKey } from '../../lib/words/wordCorrector.ts';
import styles from './Transcript.module.css';

interface WordCorrectorProps {
  id: string;
  text: string;
  /** Null: the word stays as it was. */
  onEnd(typed: string | null): void;
  /** Takes the focus elsewhere, which ends the correction. */
  leave(): void;
}

/** The field that stands in a word's place while it is corrected. */
export function WordCorrector({ id, text, onEnd, leave }: WordCorrectorProps) {
  const field = useRef<HTMLInputElement>(null);
  const isCancelled = useRef(false);
  useLayoutEffect(() => {
    field.current?.focus();
    field.current?.select();
  }, []);
  return (
    <input
      ref={field}
      id={id}
      className={styles.corrector}
      aria-label="Correct this word"
      data-commits-on-blur
      defaultValue={text}
      spellCheck={false}
      // The shown text lacks the word's punctuation: storing it untouched would count as a correction.
      onBlur={({ currentTarget: { value } }) => onEnd(isCancelled.current || value === text ? null : value)}
      onKeyDown={(event) => {
        event.stopPropagation();
        // Enter and Escape belong to an input method while it composes.
        const action = event.nativeEvent.isComposing ? null : correctorKey(event.key);
        if (!action) return;
        event.preventDefault();
        isCancelled.current = action === 'cancel';
        leave();
      }}
    />
  );
}
