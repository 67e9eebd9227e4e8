import { inSourceOrder } from '../../../shared/cuts/inSourceOrder.ts';
import { mergeSpans } from '../../../shared/cuts/spans.ts';
import type { RenderJob } from '../../../shared/records/renderJob.ts';
import { roundMs, type Span } from '../../../shared/records/time.ts';
import { clipWindow, type PiecedClip } from '../pieces/clipPieces.ts';

/** The stretches of the window that no piece covers. */
function gapsBetween(pieces: readonly Span[], window: Span): Span[] {
  const edges = [window.start, ...pieces.flatMap(({ start, end }) => [start, end]), window.end];
  const gaps: Span[] = [];
  let reached = window.start;
  for (let i = 1; i < edges.length; i += 2) {
    gaps.push({ start: reached, end: edges[i]! });
    reached = Math.max(reached, edges[i + 1] ?? reached);
  }
  return gaps;
}

/** The clip's trim, cuts and pieces as a job tells them, in clip seconds. */
export function pieceJobFields(
  clip: PiecedClip,
  wordCuts: readonly Span[] | null,
): Pick<RenderJob, 'trim' | 'cutSpans' | 'pieces'> {
  const { pieces } = clip;
  const plain = { trim: clip.trim ?? null, cutSpans: wordCuts };
  if (!pieces?.length) return plain;
  const window = clipWindow(clip);
  const toClip = ({ start, end }: Span): Span => ({
    start: roundMs(start - window.start),
    end: roundMs(end - window.start),
  });
  if (!inSourceOrder(pieces)) return { ...plain, pieces: pieces.map(toClip) };
  const gaps = gapsBetween(pieces, window)
    .map(toClip)
    .filter(({ start, end }) => end > start);
  if (gaps.length === 0) return plain;
  const cutSpans = mergeSpans([...(wordCuts ?? []), ...gaps]).map(([start, end]) => ({ start, end }));
  return { ...plain, cutSpans };
}
