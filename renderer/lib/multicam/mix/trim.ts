import { clamp } from '../../../../shared/general/clamp.ts';
import { type Span, secondsBetween } from '../../../../shared/records/time.ts';

/** The shortest master that a trim may leave. */
const MIN_TRIM_SEC = 1;

export type TrimEdge = 'in' | 'out';

/** Both edges inside the recording; null when too little would be left between them. */
function clampTrim(trimStart: number | null, trimEnd: number | null, spanSec: number): Span | null {
  const start = clamp(trimStart ?? 0, 0, spanSec);
  const end = clamp(trimEnd ?? spanSec, 0, spanSec);
  return secondsBetween(start, end) < MIN_TRIM_SEC ? null : { start, end };
}

export const clampTrimEdge = (
  edge: TrimEdge,
  masterSec: number,
  trimStart: number | null,
  trimEnd: number | null,
  spanSec: number,
): Span | null =>
  edge === 'in' ? clampTrim(masterSec, trimEnd, spanSec) : clampTrim(trimStart, masterSec, spanSec);
