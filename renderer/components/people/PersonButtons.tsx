import type { CSSProperties, ReactNode } from 'react';
import { Button } from '../controls/Button.tsx';
import { PersonBadge } from './PersonBadge.tsx';
import styles from './PersonButtons.module.css';

export const PERSON_THUMB_PX = 22;

export interface PersonButtonItem {
  key: string;
  label: string;
  color: string;
  /** The person's face, `PERSON_THUMB_PX` wide; without one `mark` shows, or else the name's first letter. */
  thumb?: ReactNode;
  mark?: string;
  active?: boolean;
  soft?: boolean;
  title?: string;
}

interface PersonButtonsProps {
  /** Names the group. */
  label: string;
  items: readonly PersonButtonItem[];
  onPick: (key: string) => void;
  /** A button before the people. */
  lead?: { label: string; onClick: () => void };
  /** Drawn after the people. */
  extra?: ReactNode;
}

/** A row of people or cameras to choose one from. */
export const PersonButtons = ({ label, items, onPick, lead, extra }: PersonButtonsProps) => (
  <fieldset className={styles.group} aria-label={label}>
    {lead && <Button onClick={lead.onClick}>{lead.label}</Button>}
    {items.map((item) => (
      <Button
        key={item.key}
        className={styles.person}
        style={{ '--person': item.color } as CSSProperties}
        aria-pressed={item.active ?? false}
        data-soft={item.soft || undefined}
        title={item.title}
        onClick={() => onPick(item.key)}
      >
        {item.thumb ?? (
          <PersonBadge label={item.label} mark={item.mark} color={item.color} size={PERSON_THUMB_PX} />
        )}
        {item.label}
      </Button>
    ))}
    {extra}
  </fieldset>
);
