import { type HTMLAttributes, type ReactNode, useRef } from 'react';
import { flushSync } from 'react-dom';
import { LEFT_MAX, LEFT_MIN, RIGHT_MAX, RIGHT_MIN, type Side } from '../../lib/shell/panelLayout.ts';
import { CollapseButton, ColumnToggle } from './ColumnControls.tsx';
import { ColumnResizeHandle } from './ColumnResizeHandle.tsx';
import styles from './ShellColumn.module.css';

const LIMITS = {
  left: { min: LEFT_MIN, max: LEFT_MAX },
  right: { min: RIGHT_MIN, max: RIGHT_MAX },
};

interface ShellColumnProps {
  side: Side;
  name: string;
  /** As stored. */
  width: number;
  /** As shown. */
  px: number;
  folded: boolean;
  onFold: (folded: boolean) => void;
  onWidth: (px: number) => void;
  onCommit: (px: number | null) => void;
  /** Heading and controls; the button that folds the column follows them. */
  head: ReactNode;
  body?: HTMLAttributes<HTMLDivElement>;
  children: ReactNode;
}

/** A side column, or the strip that it folds to. */
export function ShellColumn(props: ShellColumnProps) {
  const { side, name, width, px, folded, onFold, onWidth, onCommit, head, body, children } = props;
  const toggle = useRef<HTMLButtonElement>(null);
  const fold = (next: boolean) => {
    flushSync(() => onFold(next));
    // The button that was pressed is gone: without the focus on its counterpart, Tab would start over.
    toggle.current?.focus();
  };
  return (
    <aside
      className={`${styles.column} ${styles[side]}`}
      aria-label={name || `${side} panel`}
      data-area={side}
    >
      {folded ? (
        <ColumnToggle ref={toggle} side={side} label={name} onClick={() => fold(false)} />
      ) : (
        <>
          <header className={styles.head}>
            {head}
            <CollapseButton ref={toggle} side={side} name={name || undefined} onClick={() => fold(true)} />
          </header>
          <div className={styles.body} {...body}>
            {children}
          </div>
          <ColumnResizeHandle
            side={side}
            width={width}
            effective={px}
            {...LIMITS[side]}
            label={name || 'panel'}
            onWidth={onWidth}
            onCommit={onCommit}
          />
        </>
      )}
    </aside>
  );
}
