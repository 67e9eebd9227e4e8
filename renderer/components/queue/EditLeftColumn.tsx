import type { ReactNode } from 'react';
import { useEditor } from '../../store/editor/useEditor.ts';
import { Segmented } from '../controls/Segmented.tsx';
import styles from './EditLeftColumn.module.css';

const VARIANTS = [
  { key: 'edit', label: 'One clip', hint: 'Work on one clip' },
  { key: 'bulk', label: 'Folder', hint: 'Work on a whole folder' },
] as const;

/** Each mode draws a screen of its own, so the switch that had the focus is gone after a switch. */
let switchedHere = false;

function keepFocus(head: HTMLElement | null): void {
  if (!head || !switchedHere) return;
  switchedHere = false;
  head.querySelector<HTMLElement>('[aria-pressed=true]')?.focus();
}

/** The working set of Edit and Folder, with the switch between them. */
export function EditLeftColumn({ children }: { children: ReactNode }) {
  const isFolder = useEditor((state) => state.mode === 'bulk');
  const setMode = useEditor((state) => state.setMode);
  return (
    <>
      <div ref={keepFocus} className={styles.head}>
        <Segmented
          fill
          label="What to work on"
          segments={VARIANTS}
          value={isFolder ? 'bulk' : 'edit'}
          onPick={(mode) => {
            switchedHere = mode !== useEditor.getState().mode;
            setMode(mode);
          }}
        />
      </div>
      {children}
    </>
  );
}
