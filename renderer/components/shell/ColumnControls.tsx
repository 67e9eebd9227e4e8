/*
 * Small buttons that show, hide or close a column. They hold no state: the parent decides what a
 * click does and swaps the strip for the column.
 */
import type { Ref } from 'react';
import { withKey } from '../../lib/keys/shortcutLabels.ts';
import type { Side } from '../../lib/shell/panelLayout.ts';
import { Button } from '../controls/Button.tsx';
import { IconChevronLeft, IconChevronRight, IconX } from '../controls/Icons.tsx';
import styles from './ColumnControls.module.css';

/**
 * Everything here but `side` is spread onto the button, so the parent's ref reaches the real
 * element.
 */
interface FoldProps {
  side: Side;
  onClick: () => void;
  ref?: Ref<HTMLButtonElement>;
}

/** A folded column: a strip that opens it again. */
export function ColumnToggle({ side, label, ...button }: FoldProps & { label: string }) {
  // An empty label falls back too: on the left it becomes "left panel".
  const name = label || `${side} panel`;
  // Points the way the column will open, so a left strip points right.
  const Chevron = side === 'left' ? IconChevronRight : IconChevronLeft;
  return (
    <button
      type="button"
      className={styles.strip}
      title={`Show ${name}`}
      aria-label={`Show ${name}`}
      {...button}
    >
      <span>
        <Chevron size={11} />
      </span>
      <span className={styles.name}>{name}</span>
    </button>
  );
}

/** Folds a column away, towards its side of the window. */
export function CollapseButton({ side, name = 'panel', ...button }: FoldProps & { name?: string }) {
  const Chevron = side === 'left' ? IconChevronLeft : IconChevronRight;
  return (
    <Button look="icon" title={`Hide ${name}`} aria-label={`Hide ${name}`} {...button}>
      <Chevron size={15} />
    </Button>
  );
}

export function CloseButton({ onClick }: { onClick: () => void }) {
  // Serves as both tooltip and accessible name.
  const title = withKey('Close', 'clear-selection');
  return (
    <Button look="icon" title={title} aria-label={title} onClick={onClick}>
      <IconX size={13} />
    </Button>
  );
}
