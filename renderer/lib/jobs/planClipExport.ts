import { hasEdits } from '../../../shared/cuts/wordEdits.ts';
import type { JobDescription } from '../../../shared/job/jobDescription.ts';
import type { ReframeTimeline, TrackingMode } from '../../../shared/records/framing.ts';
import { trackedStageTimeline } from '../framing/trackedTimeline.ts';
import { clipHoles, clipWindow } from '../pieces/clipPieces.ts';
import type { PreviewEntry, ReframeEntry } from '../queue/previewEntry.ts';
import type { QueueClip } from '../queue/queueClip.ts';
import { transcriptCovers } from '../words/coverage.ts';
import { exportRenderWords, type RenderWords } from '../words/renderWords.ts';
import {
  editCutHoles,
  editExportTimeline,
  editJobFields,
  editStageTimeline,
  type FramingJobFields,
  type FramingSettings,
} from './editFraming.ts';
import { type ExportFigures, exportFigures } from './exportFigures.ts';

export const TRANSCRIPT_MISSING =
  "This clip has word edits, but its transcript isn't loaded, so they would be left out. Export again once the transcript shows.";

export interface ClipToExport {
  clip: Omit<QueueClip, 'status'>;
  preview: PreviewEntry | null | undefined;
  reframe?: ReframeEntry | null | undefined;
  settings: FramingSettings & { trackingMode: TrackingMode };
}

export interface ClipExportPlan extends ExportFigures {
  framing: FramingJobFields;
  renderWords: RenderWords;
  /** What is priced and what is reserved: one record, so that the two can't differ. */
  job: JobDescription & { reuseTranscript: boolean };
  /** Why the launch must not begin, or null. */
  refusal: string | null;
}

/** A preview's framing may end a few frames before the file does. */
const FRAMING_SLACK_SEC = 0.1;

/**
 * The stage's framing in job time, if it covers all that plays. Left to frame the clip again, the engine may choose
 * another person than the stage showed wherever it is unsure who talks.
 */
function shownFraming(tracked: ReframeTimeline | null, clip: ClipToExport['clip']): ReframeTimeline | null {
  const { start, end } = clipWindow(clip);
  const [first, last] = [tracked?.segments[0], tracked?.segments.at(-1)];
  const covers =
    first && last && first.start <= start + FRAMING_SLACK_SEC && last.end >= end - FRAMING_SLACK_SEC;
  return covers ? editExportTimeline(tracked, clip) : null;
}

/** What an export of an Edit or Folder clip ships and is priced on. */
export function planClipExport({ clip, preview, reframe, settings }: ClipToExport): ClipExportPlan {
  const { speakerTracking, trackingMode } = settings;
  const tracked = trackedStageTimeline(reframe, speakerTracking, trackingMode, clip);
  const holes = clipHoles(clip, editCutHoles(preview?.words, clip.wordEdits, preview?.fillerWords));
  const fields = editJobFields(clip, settings, editStageTimeline(tracked, clip, holes), tracked);
  const framing = { ...fields, reframeTimeline: fields.reframeTimeline ?? shownFraming(tracked, clip) };
  const carriesFraming = framing.reframeTimeline !== null;
  const renderWords = exportRenderWords({ clip, preview, speakerTracking, carriesFraming });
  const figures = exportFigures(clip, preview, renderWords);
  // A clip that no transcript covers has been told in the transcript column that its edits are ignored.
  const losesEdits =
    !!clip.wordEdits && hasEdits(clip.wordEdits) && preview?.status !== 'ready' && transcriptCovers(clip);
  return {
    ...figures,
    framing,
    renderWords,
    job: { mode: 'edit', durationSec: figures.quoteSec, reuseTranscript: renderWords.reuseTranscript },
    refusal: losesEdits ? TRANSCRIPT_MISSING : figures.block,
  };
}
