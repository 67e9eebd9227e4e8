/*
 * Works out a clip's edited length, its source length and the key under which its timeline view is
 * remembered. Without a clip both lengths are 0 and the key has no source.
 */
import type { Span } from '../../../shared/records/time.ts';
import { windowCacheKey } from '../timeline/rememberedViews.ts';
import { clipSourceSec, clipSpans, type PiecedClip } from './clipPieces.ts';
import { spansDuration } from './pieces.ts';

interface DockFigures {
  /** The finished length. */
  durationSec: number;
  totalSec: number;
  sourceSec: number;
  /** Follows the source, not the edited length, so that the view survives cutting. */
  cacheKey: string;
}

export function clipDockFigures(
  mode: string,
  clip: (PiecedClip & { path: string }) | null | undefined,
  cuts: readonly Span[],
): DockFigures {
  // For a locked clip this can be longer than the clip's own durationSec.
  const sourceSec = clip ? clipSourceSec(clip) : 0;
  const durationSec = clip ? spansDuration(clipSpans(clip, cuts)) : 0;
  return {
    durationSec,
    totalSec: durationSec,
    sourceSec,
    cacheKey: windowCacheKey({ mode, source: clip?.path ?? null, durationSec: sourceSec }),
  };
}
