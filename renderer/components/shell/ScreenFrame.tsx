/*
 * Draws a titled page with a link at the top that calls onClose. It listens to no keys itself:
 * whoever shows the screen has to connect Escape, for which useScreenKeys exists.
 */
import type { ReactNode } from 'react';
import { Button } from '../controls/Button.tsx';
import { IconChevronLeft } from '../controls/Icons.tsx';
import styles from './ScreenFrame.module.css';

/** A screen beside the editor; the link and Escape lead back. */
export const ScreenFrame = ({
  title,
  onClose,
  children,
}: {
  title: string;
  onClose: () => void;
  children: ReactNode;
}) => (
  <main className={styles.screen}>
    <div className={styles.column}>
      <header>
        <Button look="link" onClick={onClose}>
          <IconChevronLeft size={11} />
          Back to the editor
        </Button>
        <h2>{title}</h2>
      </header>
      {children}
    </div>
  </main>
);
