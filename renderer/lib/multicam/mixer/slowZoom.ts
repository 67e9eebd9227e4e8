import { clamp } from '../../../../shared/general/clamp.ts';
import type { Span } from '../../../../shared/records/time.ts';

/** How much of its picture a shot has lost to the slow zoom by its end. */
const PREVIEW_PUSH_AMOUNT = 0.06;

/** The percentage that the slow zoom crops from every side of the program picture. */
export function pushPercent(shot: Span | undefined, masterSec: number): number {
  if (!shot || shot.end <= shot.start) return 0;
  return (PREVIEW_PUSH_AMOUNT * clamp((masterSec - shot.start) / (shot.end - shot.start), 0, 1) * 100) / 2;
}
