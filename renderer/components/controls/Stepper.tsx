/*
 * Turns presses on two buttons into a new number for the caller, which holds the value; nothing is
 * kept here.
 */
import { clamp } from '../../../shared/general/clamp.ts';
import { Button } from './Button.tsx';
import { IconMinus, IconPlus } from './Icons.tsx';
import styles from './Stepper.module.css';

export interface StepperProps {
  /** Names the group. */
  label: string;
  value: number;
  min: number;
  max: number;
  onChange(value: number): void;
  fmt(value: number): string;
}

/** A number between a minus and a plus button. Small ranges step by 0.05, others by 1. */
export function Stepper({ label, value, min, max, onChange, fmt }: StepperProps) {
  const step = max <= 4 ? 0.05 : 1;
  // Rounding to hundredths stops repeated steps of 0.05 from piling up float error. The clamp
  // comes last, so the result stays in range: with a max of 1, 0.95 goes to 1, and one more press
  // reports 1 again.
  const move = (by: number) => onChange(clamp(Math.round((value + by) * 100) / 100, min, max));
  return (
    <fieldset className={styles.stepper} aria-label={label} data-steps>
      <Button look="icon" title="Decrease" onClick={() => move(-step)}>
        <IconMinus size={14} />
      </Button>
      <output className="num">{fmt(value)}</output>
      <Button look="icon" title="Increase" onClick={() => move(step)}>
        <IconPlus size={14} />
      </Button>
    </fieldset>
  );
}
