/*
 * Shows a dialog with the file shortcuts first and then one section for each entry of
 * shortcutSections. The rows are computed anew at each render from the mode and the number of
 * cameras, so the sheet holds no list of its own.
 */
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
import { Dialog } from '../controls/Dialog.tsx';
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
  // The sections are compared with the step, not with the raw mode, so modes that share a step
  // mark the same section.
  const here = useEditor((state) => stepForMode(state.mode));
  // The cameras of an analysis win, even if that list is empty; the plain list counts only while
  // there is no analysis.
  const cameraCount = useMulticam(({ analysis, cameras }) => (analysis?.cameras ?? cameras).length);

  return (
    <Dialog title="Keyboard shortcuts" hasCloseButton onClose={close} className={styles.sheet}>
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
    </Dialog>
  );
}

/** What every key does, by mode. */
export function ShortcutsSheet() {
  // Sheet is mounted only while open, so its subscriptions to the editor and multicam stores end
  // when it closes.
  const { open, close } = useShortcutsSheet();
  return open ? <Sheet close={close} /> : null;
}
