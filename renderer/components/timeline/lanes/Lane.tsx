import type { ComponentProps, ReactNode } from 'react';
import { TEXT_LANE_H } from '../../../lib/timeline/dockHeights.ts';
import type { PlacedBlock } from '../../../lib/timeline/laneBlocks.ts';
import { TrackRow } from '../TrackRow.tsx';
import styles from './Lane.module.css';

export type LaneTone = 'title' | 'caption' | 'zoom';

/** The chip's width for a name, and the gap to a label beside it. */
const chipWidth = (name: string): number => Math.max(58, 14 + 6 * name.length);
const LABEL_INSET_PX = 7;

interface LaneProps extends ComponentProps<'div'> {
  name: string;
  /** Without one, each block brings its own `--tone` and `--fill`. */
  tone?: LaneTone;
  /** Stands in the chip, after the name. */
  action?: ReactNode;
}

/** A low row of blocks, with its name in a chip at its left end. */
export const Lane = ({ name, tone, action, children, ...rest }: LaneProps) => (
  <TrackRow
    height={TEXT_LANE_H}
    role="group"
    aria-label={name}
    className={styles.lane}
    data-tone={tone}
    {...rest}
  >
    <span className={styles.chip} style={{ width: chipWidth(name) }}>
      {name}
      {action}
    </span>
    {children}
  </TrackRow>
);

/** A block's place. Its label begins beside the lane's chip, also where the block begins under it or out of sight. */
export const blockStyle = ({ left, width, showLabel }: PlacedBlock<unknown>, laneName: string) => ({
  left,
  width,
  textIndent: showLabel ? Math.max(0, chipWidth(laneName) - left) + LABEL_INSET_PX : undefined,
});
