/*
 * Gives the account screen its common frame: titled cards with an optional note, and rows inside
 * them that set a label beside its controls.
 */
import type { ReactNode } from 'react';
import styles from './Account.module.css';

export const AccountCard = ({
  title,
  note,
  children,
}: {
  title: string;
  note?: string;
  children: ReactNode;
}) => (
  <section className={styles.card}>
    <h3>{title}</h3>
    {note && <p className={styles.note}>{note}</p>}
    {children}
  </section>
);

/** A setting's name, and what belongs to it beside it. */
export const Setting = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className={styles.setting}>
    <span>{label}</span>
    <div>{children}</div>
  </div>
);
