import styles from './Toggle.module.css';

interface ToggleProps {
  on: boolean;
  onClick: () => void;
  /** Its name and its tooltip. */
  label: string;
  /** Runs before the focus moves: a text that is being edited on the stage keeps its focus that way. */
  onMouseDown?: (event: React.MouseEvent) => void;
}

/** An on/off switch that shows what it is given; the caller flips it. */
export function Toggle({ on, onClick, label, onMouseDown }: ToggleProps) {
  return (
    <button
      type="button"
      role="switch"
      aria-checked={on}
      aria-label={label}
      title={label}
      className={styles.toggle}
      onClick={onClick}
      onMouseDown={onMouseDown}
    >
      <i className={styles.knob} />
    </button>
  );
}
