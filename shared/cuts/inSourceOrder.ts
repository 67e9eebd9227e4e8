import type { Span } from '../records/time.ts';

/** Whether the pieces play as the source runs: what lies between them is then nothing but cuts. */
export const inSourceOrder = (pieces: readonly Span[]): boolean =>
  pieces.every((piece, i) => i === 0 || piece.start >= pieces[i - 1]!.end);
