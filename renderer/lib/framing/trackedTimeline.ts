import { timelineToDoc } from '../../../shared/framing/layoutDoc.ts';
import { lockTimeline } from '../../../shared/framing/lockTimeline.ts';
import type { LayoutDoc, ReframeTimeline, TrackingMode } from '../../../shared/records/framing.ts';
import type { Span } from '../../../shared/records/time.ts';
import { analysisTrim, type ReframeEntry } from '../queue/previewEntry.ts';
import type { QueueClip } from '../queue/queueClip.ts';

type WindowedClip = Pick<QueueClip, 'keepAspect' | 'trim'>;

/** The engine's framing as the tracking mode shows it: the engine always follows, holding still is derived here. */
export const timelineFor = (timeline: ReframeTimeline, mode: TrackingMode, window?: Span): ReframeTimeline =>
  mode === 'lock' ? lockTimeline(timeline, window) : timeline;

/** The document that editing begins with. */
export const draftFor = (timeline: ReframeTimeline, mode: TrackingMode, window?: Span): LayoutDoc =>
  timelineToDoc(timelineFor(timeline, mode, window));

const stageTimeline = (timeline: ReframeTimeline, mode: TrackingMode, clip: WindowedClip): ReframeTimeline =>
  timelineFor(timeline, mode, analysisTrim(clip));

/** The framing that was tracked for a clip, or null while there is none to show. */
export const trackedStageTimeline = (
  entry: Pick<ReframeEntry, 'status' | 'timeline'> | null | undefined,
  speakerTracking: boolean,
  mode: TrackingMode,
  clip: WindowedClip,
): ReframeTimeline | null =>
  speakerTracking && entry?.status === 'ready' && entry.timeline
    ? stageTimeline(entry.timeline, mode, clip)
    : null;
