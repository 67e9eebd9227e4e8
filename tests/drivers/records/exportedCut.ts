import { clipCutList, clipWindow } from '../../../engine/compose/plan/cutList.ts';
import { buildJobConfig } from '../../../renderer/lib/jobs/buildJobConfig.ts';
import { pieceJobFields } from '../../../renderer/lib/jobs/pieceJobFields.ts';
import type { PreviewEntry } from '../../../renderer/lib/queue/previewEntry.ts';
import type { QueueClip } from '../../../renderer/lib/queue/queueClip.ts';
import { exportRenderWords } from '../../../renderer/lib/words/renderWords.ts';
import { parseRenderJob } from '../../../shared/job/parseRenderJob.ts';
import type { RenderJob, TightenLevel } from '../../../shared/records/renderJob.ts';
import { renderJobOf } from './renderJobOf.ts';

/** What the engine plays and captions of a clip, by way of the job file that the page builds for it. */
export function exportedCut(
  clip: Pick<QueueClip, 'durationSec' | 'trim' | 'pieces' | 'wordEdits'>,
  preview: PreviewEntry,
  tighten: TightenLevel,
) {
  const shipped = exportRenderWords({ clip, preview, speakerTracking: false });
  const { input, captions, ...plain } = renderJobOf({ tighten });
  const built = buildJobConfig({
    ...plain,
    ...{ inputPath: input, caption: captions, watermark: null, pictureLook: null, peopleCount: null },
    ...shipped,
    ...pieceJobFields(clip, shipped.cutSpans),
  });
  const job = parseRenderJob(JSON.parse(JSON.stringify(built))) as RenderJob;
  return clipCutList(job, job.words ?? [], clipWindow(job, clip.durationSec));
}
