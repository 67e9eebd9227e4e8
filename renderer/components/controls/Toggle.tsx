import styles from './Toggle.module.css';

interface ToggleProps {
  on: boolean;
  onClick: () => void;
  /** Its name and its tooltip. */
  label: string;
  /** Why it can't be switched: its tooltip then. */
  refusal?: string | null;
  /** Runs before the focus moves: a text that is being edited on the stage keeps its focus that way. */
  onMouseDown?: (event: React.MouseEvent) => void;
}

/** An on/off switch that shows what it is given; the caller flips it. */
export function Toggle({ on, onClick, label, refusal, onMouseDown }: ToggleProps) {
  return (
    <button
      type="button"
      role="switch"
      aria-checked={on}
      aria-disabled={!!refusal || undefined}
      aria-label={label}
      title={refusal ?? label}
      className={styles.toggle}
      onClick={refusal ? undefined : onClick}
      onMouseDown={onMouseDown}
    >
      <i className={styles.knob} />
    </button>
  );
}
