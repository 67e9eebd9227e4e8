import { shiftTimeline } from '../../../shared/framing/shiftTimeline.ts';
import { centreCropTimeline } from '../../../shared/framing/wholeShot.ts';
import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import type { TightenLevel } from '../../../shared/records/renderJob.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { QueueClip } from '../queue/queueClip.ts';
import { applyZooms } from '../zooms/applyZooms.ts';
import { zoomsOn } from '../zooms/zoomList.ts';

export { clipCuts as editCutHoles } from '../pieces/clipCuts.ts';

type Timeline = ReframeTimeline | null;

export type FramedClip = Pick<
  QueueClip,
  | 'autoEdited'
  | 'zooms'
  | 'reframeTimeline'
  | 'sourceDims'
  | 'trim'
  | 'keepAspect'
  | 'sourceDurationSec'
  | 'durationSec'
>;

/** What of the editor's settings decides on framing. */
export interface FramingSettings {
  tighten: TightenLevel;
  slowZoom: boolean;
  speakerTracking: boolean;
}

export interface FramingJobFields {
  tighten: TightenLevel;
  slowZoom: boolean;
  /** In job time. */
  reframeTimeline: Timeline;
  /** The framing is a centre crop that the page made up to carry zooms. */
  reframeSynthetic: boolean;
}

/** The framing that a clip brought along from Clips, in source seconds. */
export const ownFraming = ({
  reframeTimeline,
  trim,
}: Pick<FramedClip, 'reframeTimeline' | 'trim'>): Timeline =>
  reframeTimeline ? shiftTimeline(reframeTimeline, trim?.start ?? 0) : null;

function centreCrop({ sourceDims, sourceDurationSec, durationSec }: FramedClip): Timeline {
  return sourceDims
    ? centreCropTimeline(sourceDims.width, sourceDims.height, sourceDurationSec ?? durationSec)
    : null;
}

/** The framing that an Edit clip shows, in source seconds; null leaves the picture as it is. */
export function editStageTimeline(
  tracked: Timeline,
  clip: FramedClip,
  holes: readonly Span[] = [],
): Timeline {
  if (!zoomsOn(clip)) return tracked;
  const base = (clip.keepAspect && ownFraming(clip)) || tracked || ownFraming(clip) || centreCrop(clip);
  return base && applyZooms(base, clip.zooms ?? [], holes);
}

export const editPreviewStage = (
  clip: FramedClip | null | undefined,
  tracked: Timeline,
  holes: readonly Span[],
): Timeline => (clip ? editStageTimeline(tracked, clip, holes) : null);

const framingIsSynthetic = (tracked: Timeline, clip: FramedClip): boolean =>
  zoomsOn(clip) && !tracked && !clip.reframeTimeline && clip.sourceDims !== undefined;

/** The stage's framing in the time of the exported clip. */
export const editExportTimeline = (stage: Timeline, { trim }: Pick<FramedClip, 'trim'>): Timeline =>
  stage && trim ? shiftTimeline(stage, -trim.start, trim.end - trim.start) : stage;

export function editJobFields(
  clip: FramedClip,
  settings: FramingSettings,
  stage: Timeline,
  tracked: Timeline,
): FramingJobFields {
  const zoomed = zoomsOn(clip);
  const own = settings.speakerTracking ? (clip.reframeTimeline ?? null) : null;
  return {
    tighten: clip.autoEdited ? 'off' : settings.tighten,
    slowZoom: !zoomed && settings.slowZoom,
    reframeTimeline: zoomed ? editExportTimeline(stage, clip) : own,
    reframeSynthetic: framingIsSynthetic(tracked, clip),
  };
}
