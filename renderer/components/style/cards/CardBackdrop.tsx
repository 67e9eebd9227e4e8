import { type CSSProperties, createContext, type ReactNode, useContext } from 'react';
import { useFirstFrame } from '../../files/useFirstFrame.ts';
import styles from './Cards.module.css';

const CardBackdropContext = createContext<string | null>(null);

/** Gives every style card below it the first frame of the video at `path`. */
export const CardBackdropProvider = ({ path, children }: { path: string | null; children: ReactNode }) => (
  <CardBackdropContext value={useFirstFrame(path)}>{children}</CardBackdropContext>
);

const cardBackdropStyle = (frame: string) =>
  ({ '--card-frame': `url("${frame.replace(/["\\()\n]/g, '\\$&')}")` }) as CSSProperties;

/** The frame is set here once: as a data address it is too long to repeat on every card. */
export function CardGrid({ label, children }: { label: string; children: ReactNode }) {
  const frame = useContext(CardBackdropContext);
  return (
    <fieldset
      className={styles.grid}
      aria-label={label}
      data-framed={frame ? '' : undefined}
      style={frame ? cardBackdropStyle(frame) : undefined}
    >
      {children}
    </fieldset>
  );
}

/**
 * The picture of a card. It is inert: its text is decoration, and a press on a sample that is made anew at every
 * replay would never become a click.
 */
export const CardBackdrop = ({ children }: { children: ReactNode }) => (
  <span className={`phone ${styles.backdrop}`} inert>
    {children}
  </span>
);
