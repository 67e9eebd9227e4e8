import { totalmem } from 'node:os';
import type { ThreadBudget } from '../protocol/pass.ts';
import type { Size } from './paneFilters.ts';

/** What the ffmpeg of one part holds: measured at 1080×1920, and mostly whole frames. */
const BYTES_PER_PIXEL = 140;
/** Other exports and the editor itself need memory as well. */
const MEMORY_SHARE = 0.25;

/** How many parts of a picture are made side by side, each with one thread. */
export const partsAtOnce = (
  { threads }: ThreadBudget,
  { width, height }: Size,
  memory = totalmem(),
): number =>
  Math.max(1, Math.min(threads, Math.floor((memory * MEMORY_SHARE) / (width * height * BYTES_PER_PIXEL))));
