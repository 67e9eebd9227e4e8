import type { MouseEventHandler, ReactNode } from 'react';
import styles from './Segmented.module.css';

interface Segment<Key> {
  key: Key;
  label: ReactNode;
  /** Its tooltip. */
  hint?: string;
}

export interface SegmentedProps<Key> {
  segments: readonly Segment<Key>[];
  value: Key;
  onPick: (key: Key) => void;
  /** Names the group. */
  label: string;
  /** Shares the whole width among the segments. */
  fill?: boolean;
  /** Runs before the focus moves, and may keep it where it is. */
  onMouseDown?: MouseEventHandler;
}

/** A row of buttons of which one is chosen. */
export function Segmented<Key extends string | number>(props: SegmentedProps<Key>) {
  const { segments, value, onPick, label, fill, onMouseDown } = props;
  return (
    <fieldset className={fill ? `${styles.group} ${styles.fill}` : styles.group} aria-label={label}>
      {segments.map((segment) => (
        <button
          key={segment.key}
          type="button"
          title={segment.hint}
          aria-pressed={segment.key === value}
          onMouseDown={onMouseDown}
          onClick={() => onPick(segment.key)}
        >
          {segment.label}
        </button>
      ))}
    </fieldset>
  );
}
