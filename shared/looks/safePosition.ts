import type { Position } from '../records/looks.ts';
import { isPlainObj } from './lookKeys.ts';
import { numberWithin } from './numberWithin.ts';

export function safePosition(value: unknown, fallback: Position): Position {
  const { cx, cy } = isPlainObj(value) ? value : {};
  return { cx: numberWithin(cx, 0, 1, fallback.cx), cy: numberWithin(cy, 0, 1, fallback.cy) };
}
