/*
 * Draws a lane's block as a button and lets the arrow keys move focus between the cells of a row.
 * The neighbours are looked up in the DOM, so the lane around them must carry `data-row`.
 */
import type { ComponentProps, CSSProperties, KeyboardEvent } from 'react';
import { arrowDirection } from '../../../lib/keys/arrowDirection.ts';
import type { PlacedBlock } from '../../../lib/timeline/laneBlocks.ts';
import lane from '../../timeline/lanes/Lane.module.css';
import { blockStyle } from '../../timeline/lanes/Lane.tsx';
import styles from './StreetLanes.module.css';

/**
 * Button props are spread last, so a caller's `onKeyDown` or `style` would replace the one set
 * here. The title doubles as the accessible name.
 */
interface LaneCellProps extends ComponentProps<'button'> {
  placed: PlacedBlock<unknown>;
  color: string;
  /** The lane's one tab stop; the arrow keys lead to the other cells. */
  isFirst: boolean;
}

function focusNeighbour(event: KeyboardEvent<HTMLElement>): void {
  const direction = arrowDirection(event.key);
  const cells = [
    ...event.currentTarget.closest('[data-row]')!.querySelectorAll<HTMLElement>(`.${styles.cell}`),
  ];
  // Going back from the first cell looks up index -1, which is undefined, so focus stays and the
  // key keeps its default effect.
  const neighbour = direction && cells[cells.indexOf(event.currentTarget) + direction];
  if (!neighbour) return;
  event.preventDefault();
  neighbour.focus();
}

/** A stretch of a lane in a person's colour. */
export const LaneCell = ({ placed, color, isFirst, ...button }: LaneCellProps) => (
  <button
    type="button"
    className={`${lane.block} ${styles.cell}`}
    style={{ ...blockStyle(placed), '--tone': color } as CSSProperties}
    tabIndex={isFirst ? 0 : -1}
    aria-label={button.title}
    data-space-plays
    onKeyDown={focusNeighbour}
    {...button}
  />
);
