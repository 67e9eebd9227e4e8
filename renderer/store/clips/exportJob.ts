/*
 * Turns a highlight and the clips state into the two things an export needs: the question it is
 * priced on and the job to render. The priced length is in whole seconds and at least 1, so 12.6 s
 * counts as 13 and 0.3 s as 1. The transcript counts as reusable only when it is paid for and has
 * words inside the clip.
 */
import type { Highlight } from '../../../shared/records/clipsProject.ts';
import type { ApiBlock, RenderJob } from '../../../shared/records/renderJob.ts';
import { clipsJobWords } from '../../lib/clips/clipsJobWords.ts';
import { videoTitle } from '../../lib/clips/clipTitles.ts';
import { buildJobConfig } from '../../lib/jobs/buildJobConfig.ts';
import { clipsCutHoles, clipsJobFields } from '../../lib/jobs/clipsFraming.ts';
import type { PriceQuestion } from '../../lib/runs/quotes.ts';
import { wordsInClip } from '../../lib/words/clipWords.ts';
import { jobCaption } from '../../lib/words/renderWords.ts';
import type { ExportSettings } from '../projects/modeLooks.ts';
import type { ClipsFields } from './clipsState.ts';
import { framingDocOf, transcriptOf } from './selectors.ts';

/** What a highlight's export is priced and reserved on. */
export const exportQuestion = (state: ClipsFields, { start, end }: Highlight): PriceQuestion => ({
  durationSec: Math.max(1, Math.round(end - start)),
  reuseTranscript: !state.transcriptUnpaid && wordsInClip(state.words, start, end).length > 0,
  reuseTitle: true,
});

/** The export of a highlight with the given look; the job only lacks its reservation. */
export function exportJob(
  state: ClipsFields,
  highlight: Highlight,
  paths: { inputPath: string; outputDir: string; outputPath: string },
  settings: ExportSettings,
): (api: ApiBlock) => RenderJob {
  const { style, watermark, pictureLook, music, trackingMode, peopleCount } = settings;
  const { resolution, bitrate, fps } = settings;
  // Words, struck words and cut spans come from one result, and the caption is built from that
  // same result, so they cannot drift apart.
  const shipped = clipsJobWords(transcriptOf(state), highlight);
  const { words, struckWords, cutSpans } = shipped;
  const framing = clipsJobFields(highlight, settings, {
    doc: framingDocOf(state, highlight),
    dims: state.sourceDims,
    sourceDuration: state.durationSec,
    holes: clipsCutHoles(state.words, state.wordEdits, highlight),
  });
  // Everything above is read now, so later changes to the store don't alter the job; only the
  // reservation is filled in when it arrives.
  return (api) =>
    buildJobConfig({
      mode: 'edit',
      ...paths,
      api,
      style,
      caption: jobCaption(settings.caption, shipped),
      title: videoTitle(highlight.title, settings.title),
      watermark,
      pictureLook,
      music,
      trim: { start: highlight.start, end: highlight.end },
      ...framing,
      speakerTracking: true,
      trackingMode,
      peopleCount,
      resolution,
      bitrate,
      fps,
      words,
      struckWords,
      cutSpans,
    });
}
