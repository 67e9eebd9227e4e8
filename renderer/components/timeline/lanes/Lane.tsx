import type { ComponentProps, ReactNode } from 'react';
import { TEXT_LANE_H } from '../../../lib/timeline/dockHeights.ts';
import type { PlacedBlock } from '../../../lib/timeline/laneBlocks.ts';
import { TrackRow } from '../TrackRow.tsx';
import { useSelectedRow } from '../useSelectedRow.ts';
import styles from './Lane.module.css';

export type LaneTone = 'title' | 'caption' | 'zoom';

const LABEL_INSET_PX = 7;

interface LaneProps extends ComponentProps<'div'> {
  name: string;
  /** Without one, each block brings its own `--tone` and `--fill`. */
  tone?: LaneTone;
  /** Stands after the name. */
  action?: ReactNode;
  /** What it shows is selected on the stage. */
  isSelected?: boolean;
}

/** A low row of blocks, with its name beside it. */
export function Lane({
  name,
  'aria-label': label = name,
  tone,
  action,
  isSelected = false,
  ...rest
}: LaneProps) {
  const row = useSelectedRow(isSelected);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for form fields.
    <div ref={row} className={styles.named} role="group" aria-label={label}>
      <span className={styles.name}>
        {name}
        {action}
      </span>
      <TrackRow height={TEXT_LANE_H} className={styles.lane} data-tone={tone} {...rest} />
    </div>
  );
}

/** A block's place. Its label stays in sight where the block begins out of sight. */
export const blockStyle = ({ left, width, showLabel }: PlacedBlock<unknown>) => ({
  left,
  width,
  textIndent: showLabel ? Math.max(0, -left) + LABEL_INSET_PX : undefined,
});
