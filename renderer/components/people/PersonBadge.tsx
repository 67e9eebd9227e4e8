import styles from './PersonBadge.module.css';

interface PersonBadgeProps {
  label: string;
  color: string;
  /** Width and height in pixels. */
  size: number;
}

/** Stands in for a face: the name's first letter on the person's colour. */
export const PersonBadge = ({ label, color, size }: PersonBadgeProps) => (
  <span aria-hidden="true" className={styles.badge} style={{ width: size, height: size, background: color }}>
    {[...label.trim()][0]?.toUpperCase() ?? '?'}
  </span>
);
