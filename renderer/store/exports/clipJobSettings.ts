import type { TitleLook } from '../../../shared/records/looks.ts';
import { pieceJobFields } from '../../lib/jobs/pieceJobFields.ts';
import type { ClipExportPlan, ClipToExport } from '../../lib/jobs/planClipExport.ts';
import { shownTitle } from '../../lib/titles/stageTitle.ts';
import { jobCaption } from '../../lib/words/renderWords.ts';
import { usePreview } from '../previews/usePreview.ts';
import type { ExportSettings } from '../projects/modeLooks.ts';

/** What the jobs of Edit and Folder have in common: their mode's look and settings, on one clip. */
export function clipJobSettings(
  clip: ClipToExport['clip'],
  { framing, renderWords }: ClipExportPlan,
  title: TitleLook,
  settings: ExportSettings,
) {
  const { style, caption, watermark, pictureLook, speakerTracking, trackingMode, peopleCount } = settings;
  const { resolution, bitrate, fps } = settings;
  const { words, struckWords, fillerWords, cutSpans } = renderWords;
  return {
    mode: 'edit' as const,
    inputPath: clip.path,
    style,
    caption: jobCaption(caption, renderWords),
    title: shownTitle(title, usePreview.getState().byClip[clip.id]?.title),
    watermark,
    pictureLook,
    speakerTracking,
    trackingMode,
    peopleCount,
    resolution,
    bitrate,
    fps,
    words,
    struckWords,
    fillerWords,
    ...framing,
    ...pieceJobFields(clip, cutSpans),
  };
}
