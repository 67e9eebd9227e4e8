import styles from './PersonBadge.module.css';

interface PersonBadgeProps {
  label: string;
  /** Shown in place of the name's first letter. */
  mark?: string | undefined;
  color: string;
  /** Width and height in pixels. */
  size: number;
}

/** Stands in for a face: the name's first letter on the person's colour. */
export const PersonBadge = ({ label, mark, color, size }: PersonBadgeProps) => (
  <span aria-hidden="true" className={styles.badge} style={{ width: size, height: size, background: color }}>
    {mark ?? [...label.trim()][0]?.toUpperCase() ?? '?'}
  </span>
);
