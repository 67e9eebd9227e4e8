import type { ComponentProps } from 'react';
import { TRACK_H } from '../../lib/timeline/dockHeights.ts';
import styles from './TrackRow.module.css';

/** One row of the dock. Its layers are placed absolutely, and what sticks out at its ends is cut off. */
export const TrackRow = ({
  height = TRACK_H,
  className,
  style,
  ...rest
}: ComponentProps<'div'> & { height?: number }) => (
  <div className={[styles.row, className].filter(Boolean).join(' ')} style={{ ...style, height }} {...rest} />
);
