import type { RangeField } from '../../../shared/looks/textLookFields.ts';
import { Stepper, type StepperProps } from '../controls/Stepper.tsx';

export interface RangeStepperProps extends Omit<StepperProps, 'min' | 'max'> {
  range: RangeField;
}

/** Sets a field of a look within the range that the export takes: beyond it, the stage would show another size. */
export const RangeStepper = ({ range: { min, max }, ...stepper }: RangeStepperProps) => (
  <Stepper min={min} max={max} {...stepper} />
);
