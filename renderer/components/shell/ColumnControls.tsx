import { withKey } from '../../lib/keys/shortcutLabels.ts';
import type { Side } from '../../lib/layout/panelLayout.ts';
import { Button } from '../controls/Button.tsx';
import { IconChevronLeft, IconChevronRight, IconX } from '../controls/Icons.tsx';
import styles from './ColumnControls.module.css';

/** A folded column: a strip that opens it again. */
export function ColumnToggle({ side, label, onClick }: { side: Side; label: string; onClick: () => void }) {
  const name = label || `${side} panel`;
  const Chevron = side === 'left' ? IconChevronRight : IconChevronLeft;
  return (
    <button
      type="button"
      className={styles.strip}
      title={`Show ${name}`}
      aria-label={`Show ${name}`}
      onClick={onClick}
    >
      <span>
        <Chevron size={11} />
      </span>
      <span className={styles.name}>{name}</span>
    </button>
  );
}

/** Folds a column away, towards its side of the window. */
export function CollapseButton({
  side,
  name = 'panel',
  onClick,
}: {
  side: Side;
  name?: string;
  onClick: () => void;
}) {
  const Chevron = side === 'left' ? IconChevronLeft : IconChevronRight;
  return (
    <Button look="icon" title={`Hide ${name}`} aria-label={`Hide ${name}`} onClick={onClick}>
      <Chevron size={15} />
    </Button>
  );
}

export function CloseButton({ onClick }: { onClick: () => void }) {
  const title = withKey('Close', 'clear-selection');
  return (
    <Button look="icon" title={title} aria-label={title} onClick={onClick}>
      <IconX size={13} />
    </Button>
  );
}
