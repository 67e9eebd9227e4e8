import { clamp } from '../general/clamp.ts';
import { SPLIT_RATIO } from './cropDims.ts';

/** A pane shows head and shoulders, but never enlarges more than a single view does. */
const MOST_FACES = 3.2;
const LEAST_FACES = 2.3;
const LEAST_OF_FRAME = 0.5;

/**
 * How tall a pane of a split frame is around a face. It ends halfway to the other person where the face leaves room for
 * that, so that nobody shows in both panes. All lengths are parts of the frame's height.
 */
export const paneHeight = (faceHeight: number, distance: number): number =>
  Math.max(clamp(distance / SPLIT_RATIO, faceHeight * LEAST_FACES, faceHeight * MOST_FACES), LEAST_OF_FRAME);
