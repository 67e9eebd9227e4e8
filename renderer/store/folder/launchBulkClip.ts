import { lumvex } from '../../../bridge/client.ts';
import type { BulkClip } from '../../lib/folder/bulkClip.ts';
import { randomTrack } from '../../lib/folder/randomTrack.ts';
import { buildJobConfig } from '../../lib/jobs/buildJobConfig.ts';
import { type ClipExportPlan, planClipExport } from '../../lib/jobs/planClipExport.ts';
import { clipJobSettings } from '../exports/clipJobSettings.ts';
import { usePreview } from '../previews/usePreview.ts';
import { useReframe } from '../previews/useReframe.ts';
import { type ExportSettings, exportSettingsFor } from '../projects/modeLooks.ts';
import { type Renewable, renewReplaced } from '../queue/renewReplaced.ts';
import { type LaunchResult, launchPaidRun, type PaidLaunch } from '../runs/launchPaidRun.ts';
import { trackExport } from '../runs/paidTranscripts.ts';

const toExport = (clip: BulkClip, settings: ExportSettings) => ({
  clip,
  preview: usePreview.getState().byClip[clip.id],
  reframe: useReframe.getState().byClip[clip.id],
  settings,
});

export const planBulkClip = (clip: BulkClip, settings: ExportSettings): ClipExportPlan =>
  planClipExport(toExport(clip, settings));

export interface BulkMusic {
  musicTracks: readonly string[];
  musicVolume: number;
}

/** Launches the export of one video, with the look and the music folder as they are now. */
export async function launchBulkClip(
  clip: BulkClip,
  { musicTracks, musicVolume, renewClip }: BulkMusic & Renewable,
  { isWanted, onStarted }: Required<Pick<PaidLaunch, 'isWanted' | 'onStarted'>>,
): Promise<LaunchResult> {
  // A batch takes no video a second time.
  const replaced = await renewReplaced(clip, { renewClip }, 'Remove it and add it again to export it.');
  if (replaced) return { outcome: 'failed', message: replaced, error: null, refunded: null };
  const look = exportSettingsFor('bulk');
  const plan = planBulkClip(clip, look);
  if (plan.refusal) return { outcome: 'failed', message: plan.refusal, error: null, refunded: null };
  const track = randomTrack(musicTracks);
  const settings = {
    ...clipJobSettings(toExport(clip, look), plan, look.title),
    outputPath: clip.outputPath,
    music: track === null ? null : { track, volume: musicVolume },
  };
  return launchPaidRun({
    job: plan.job,
    start: async (api) =>
      lumvex().startRender(buildJobConfig({ ...settings, outputDir: await lumvex().outputDir(), api })),
    isWanted,
    onStarted(run) {
      onStarted(run);
      trackExport(run.runId, clip, plan.job.reuseTranscript);
    },
  });
}
