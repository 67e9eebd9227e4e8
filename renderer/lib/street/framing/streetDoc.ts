import { docToTimeline } from '../../../../shared/framing/layoutDoc.ts';
import { isWholeShot } from '../../../../shared/framing/tracks.ts';
import { sameValue } from '../../../../shared/general/sameValue.ts';
import type {
  LayoutDoc,
  LayoutSegment,
  ReframeTimeline,
  TrackingMode,
} from '../../../../shared/records/framing.ts';
import { PREVIEW_AUDIO_SEC } from '../../../../shared/records/preview.ts';
import type { Span } from '../../../../shared/records/time.ts';
import { applyPunch } from '../../framing/punchIn.ts';
import type { PunchTarget } from '../../framing/punchLevels.ts';
import { mapSegments, segmentIndexAt } from '../../framing/segments.ts';
import { draftFor } from '../../framing/trackedTimeline.ts';

export const segmentHolding = (doc: LayoutDoc | null | undefined, t: number): LayoutSegment | undefined =>
  doc?.segments[segmentIndexAt(doc, t)];

/** The first of those that lie nearest. */
export function nearestBy<T>(items: readonly T[], distanceOf: (item: T) => number): T | undefined {
  let [nearest, least]: [T | undefined, number] = [undefined, Number.POSITIVE_INFINITY];
  for (const item of items) {
    const distance = distanceOf(item);
    if (distance < least) [nearest, least] = [item, distance];
  }
  return nearest;
}

export const secondsFrom = ({ start, end }: Span, t: number): number => Math.max(0, start - t, t - end);

/** The framed tracks in the order of their first appearance, without the whole shot. */
export const peopleIn = (doc: LayoutDoc | null | undefined): number[] =>
  [...new Set(doc?.segments.flatMap(({ regions }) => regions.map(({ track }) => track)))].filter(
    (track) => !isWholeShot(track),
  );

export const extentOf = (doc: LayoutDoc): number => doc.segments.at(-1)?.end ?? 0;

/** Faces are looked for only as far as the interview is listened to. */
export const scanReach = (durationSec: number): number => Math.min(durationSec, PREVIEW_AUDIO_SEC);

/** The first and the last framing hold from the interview's start and to its end. */
export function padDocToDuration(doc: LayoutDoc, durationSec: number): LayoutDoc {
  if (!(durationSec > 0)) return doc;
  return mapSegments(doc, (segment, index) => {
    const start = index === 0 ? Math.min(0, segment.start) : segment.start;
    const end = index === doc.segments.length - 1 ? Math.max(durationSec, segment.end) : segment.end;
    return start === segment.start && end === segment.end ? segment : { ...segment, start, end };
  });
}

export function seedStreetDoc(
  timeline: ReframeTimeline,
  {
    trackingMode,
    durationSec,
    amount,
  }: { trackingMode: TrackingMode; durationSec: number; amount: PunchTarget },
): LayoutDoc {
  const draft = draftFor(timeline, trackingMode, { start: 0, end: scanReach(durationSec) });
  return applyPunch(padDocToDuration(draft, durationSec), amount);
}

/** One for each interview, in its own seconds; null for one without a framing. */
export const exportReframeTimelines = (
  used: readonly { id: string; durationSec: number }[],
  entries: Readonly<Record<string, { doc: LayoutDoc } | undefined>>,
  keyOf: (id: string) => string,
): (ReframeTimeline | null)[] =>
  used.map(({ id, durationSec }) => {
    const entry = entries[keyOf(id)];
    return entry ? docToTimeline(entry.doc, { endSec: durationSec }) : null;
  });

export const sameFraming: (a: LayoutDoc, b: LayoutDoc) => boolean = sameValue;
