import type { KeyboardEvent, PointerEvent } from 'react';
import { clamp } from '../../../shared/general/clamp.ts';
import styles from './Slider.module.css';
import { usePointerDrag } from './usePointerDrag.ts';

interface SliderProps {
  value: number;
  min: number;
  max: number;
  onChange: (value: number) => void;
  /** Its name for assistive technology; the visible label stands beside it. */
  label: string;
}

const STEPS = 20;
const BIG_STEP = 4;

function valueForKey({ key, shiftKey }: KeyboardEvent, { value, min, max }: SliderProps): number | null {
  const step = ((max - min) / STEPS) * (shiftKey ? BIG_STEP : 1);
  switch (key) {
    case 'ArrowLeft':
    case 'ArrowDown':
      return value - step;
    case 'ArrowRight':
    case 'ArrowUp':
      return value + step;
    case 'Home':
      return min;
    case 'End':
      return max;
    default:
      return null;
  }
}

/** One number within a range. It shows the value it is given and keeps none of its own. */
export function Slider(props: SliderProps) {
  const { value, min, max, onChange, label } = props;
  const share = clamp((value - min) / (max - min), 0, 1);
  const startDrag = usePointerDrag();

  const onPointerDown = (event: PointerEvent<HTMLDivElement>) => {
    const { left, width } = event.currentTarget.getBoundingClientRect();
    const move = ({ clientX }: { clientX: number }) =>
      onChange(min + clamp((clientX - left) / width, 0, 1) * (max - min));
    startDrag(event, { onMove: move });
    move(event);
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const next = valueForKey(event, props);
    if (next === null) return;
    event.preventDefault();
    event.stopPropagation();
    onChange(clamp(next, min, max));
  };

  return (
    <div
      className={styles.slider}
      role="slider"
      tabIndex={0}
      aria-label={label}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={Math.round(value * 100) / 100}
      onPointerDown={onPointerDown}
      onKeyDown={onKeyDown}
    >
      <div className={styles.track}>
        <div className={styles.fill} style={{ width: `${share * 100}%` }} />
      </div>
      <div className={styles.knob} style={{ left: `${share * 100}%` }} />
    </div>
  );
}
