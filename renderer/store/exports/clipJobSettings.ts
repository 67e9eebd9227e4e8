import type { TitleLook } from '../../../shared/records/looks.ts';
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import { pieceJobFields } from '../../lib/jobs/pieceJobFields.ts';
import type { ClipExportPlan, ClipToExport } from '../../lib/jobs/planClipExport.ts';
import { playedTitle } from '../../lib/titles/playedTitle.ts';
import { shownTitle } from '../../lib/titles/stageTitle.ts';
import { transcriptCovers } from '../../lib/words/coverage.ts';
import { jobCaption } from '../../lib/words/renderWords.ts';
import type { ExportSettings } from '../projects/modeLooks.ts';

/** What the jobs of Edit and Folder have in common: their mode's look and settings, on one clip. */
export function clipJobSettings(
  { clip, preview, settings }: ClipToExport & { settings: ExportSettings },
  { framing, renderWords }: ClipExportPlan,
  title: TitleLook,
) {
  const { style, caption, watermark, pictureLook, speakerTracking, trackingMode, peopleCount } = settings;
  const { resolution, bitrate, fps } = settings;
  const { overrides } = clip.wordEdits ?? EMPTY_EDITS;
  const { words, struckWords, fillerWords, cutSpans } = renderWords;
  const played = playedTitle(clip, preview, overrides);
  // Late in a long video only the engine hears the words; without this it would write no title from them.
  const aiTitle = played === '' && !transcriptCovers(clip) ? null : played;
  return {
    mode: 'edit' as const,
    inputPath: clip.path,
    style,
    caption: jobCaption(caption, renderWords),
    title: shownTitle(title, aiTitle),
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
