import { type Span, TIME_NOISE } from '../../../shared/records/time.ts';
import type { ReframeEntry } from '../queue/previewEntry.ts';

const FRAMING_COVER_EPS_SEC = 0.05 + TIME_NOISE;

export const covers = (framed: Span, wanted: Span): boolean =>
  framed.start <= wanted.start + FRAMING_COVER_EPS_SEC && framed.end >= wanted.end - FRAMING_COVER_EPS_SEC;

/** The clip has grown out of the stretch that its framing was made for. */
export const isStale = (entry: ReframeEntry | undefined, wanted: Span): boolean =>
  entry?.status === 'ready' && !!entry.trim && !covers(entry.trim, wanted);
