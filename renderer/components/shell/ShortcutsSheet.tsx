import { useEffect, useId, useRef } from 'react';
import {
  fileShortcutRows,
  type ShortcutRow,
  shortcutRows,
  shortcutSections,
} from '../../lib/keys/shortcutRows.ts';
import { modeLabel, stepForMode } from '../../lib/modes/steps.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { useMulticam } from '../../store/multicam/useMulticam.ts';
import { useShortcutsSheet } from '../../store/shell/useShortcutsSheet.ts';
import { Button } from '../controls/Button.tsx';
import styles from './ShortcutsSheet.module.css';

interface SectionProps {
  heading: string;
  note?: string | undefined;
  isHere?: boolean;
  rows: readonly ShortcutRow[];
}

const Section = ({ heading, note, isHere, rows }: SectionProps) => (
  <section className={styles.section}>
    <header>
      <h3>
        {heading}
        {isHere && <span className={styles.here}>you are here</span>}
      </h3>
      {note && <p>{note}</p>}
    </header>
    <ul>
      {rows.map(({ id, title, keys }) => (
        <li key={id}>
          {title}
          <kbd>{keys}</kbd>
        </li>
      ))}
    </ul>
  </section>
);

function Sheet({ close }: { close: () => void }) {
  const here = useEditor((state) => stepForMode(state.mode));
  const cameraCount = useMulticam((state) => state.cameras.length);
  const closeButton = useRef<HTMLButtonElement>(null);
  const titleId = useId();

  useEffect(() => {
    const before = document.activeElement;
    closeButton.current?.focus();
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Escape') close();
      // The button is all there is to reach: nothing behind the sheet can be pressed.
      else if (event.key !== 'Tab') return;
      event.preventDefault();
    };
    window.addEventListener('keydown', onKeyDown);
    return () => {
      window.removeEventListener('keydown', onKeyDown);
      if (before instanceof HTMLElement) before.focus();
    };
  }, [close]);

  return (
    <div
      className={styles.layer}
      onPointerDown={(event) => {
        if (event.target === event.currentTarget) close();
      }}
    >
      <div role="dialog" aria-modal="true" aria-labelledby={titleId} className={styles.sheet}>
        <div className={styles.head}>
          <h2 id={titleId}>Keyboard shortcuts</h2>
          <Button ref={closeButton} onClick={close}>
            Close
          </Button>
        </div>
        <div className={styles.sections}>
          <Section heading="File" rows={fileShortcutRows()} />
          {shortcutSections().map(({ mode, note }) => (
            <Section
              key={mode}
              heading={modeLabel(mode)}
              note={note}
              isHere={mode === here}
              rows={shortcutRows(mode, cameraCount)}
            />
          ))}
        </div>
      </div>
    </div>
  );
}

/** What every key does, by mode. */
export function ShortcutsSheet() {
  const { open, close } = useShortcutsSheet();
  return open ? <Sheet close={close} /> : null;
}
