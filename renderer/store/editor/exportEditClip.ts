import { lumvex } from '../../../bridge/client.ts';
import { defaultOutputPath } from '../../lib/exports/outputPaths.ts';
import { buildJobConfig } from '../../lib/jobs/buildJobConfig.ts';
import { planClipExport } from '../../lib/jobs/planClipExport.ts';
import { withRecordingFixes } from '../captions/useSourceCorrections.ts';
import { askDestination } from '../exports/askDestination.ts';
import { clipJobSettings } from '../exports/clipJobSettings.ts';
import { useRender } from '../exports/useRender.ts';
import { usePreview } from '../previews/usePreview.ts';
import { useReframe } from '../previews/useReframe.ts';
import { exportSettingsFor } from '../projects/modeLooks.ts';
import { renewReplaced } from '../queue/renewReplaced.ts';
import { trackExport } from '../runs/paidTranscripts.ts';
import { showToast } from '../shell/toast.ts';
import { autoEditCovers } from '../words/useAutoEditRuns.ts';
import { noteEditRun } from './editRuns.ts';
import { selectedClip } from './queue.ts';
import { useEditor } from './useEditor.ts';

const warn = (text: string): void => void showToast(text, { tone: 'warn' });

const clipOf = (clipId: string | undefined) => useEditor.getState().queue.find(({ id }) => id === clipId);

/** The clip as it is now with its plan, or null when it can't be exported. */
async function prepare(clipId: string | undefined) {
  const known = clipOf(clipId);
  const replaced = known && (await renewReplaced(known, useEditor.getState()));
  if (replaced) {
    warn(replaced);
    return null;
  }
  const clip = clipOf(clipId);
  if (!clip || autoEditCovers([clip.id])) return null;
  const preview = usePreview.getState().byClip[clip.id];
  const reframe = useReframe.getState().byClip[clip.id];
  const fixed = preview?.status === 'ready' ? withRecordingFixes(clip) : clip;
  // Behind the save dialog the window may have turned to another mode, whose look the user didn't see.
  const settings = exportSettingsFor('edit');
  const plan = planClipExport({ clip: fixed, preview, reframe, settings });
  if (plan.refusal) warn(plan.refusal);
  return plan.refusal ? null : { clip, fixed, plan, settings };
}

/**
 * Exports the selected clip of the Edit queue.
 * 1. Asks where to save it; nothing is reserved before that.
 * 2. Plans what the job ships (`planClipExport`), from the clip as it is once the dialog has closed.
 * 3. Launches it on the progress card (`useRender`), which reserves the tokens and follows the run.
 */
export async function exportEditClip(): Promise<void> {
  const asked = await prepare(selectedClip(useEditor.getState())?.id);
  const destination = asked && (await askDestination((folder) => defaultOutputPath(folder, asked.clip.name)));
  const ready = destination && (await prepare(asked.clip.id));
  if (!ready) return;
  const { clip, fixed, plan, settings } = ready;
  const job = {
    ...clipJobSettings(fixed, plan, useEditor.getState().titleFor(clip.id, settings.title), settings),
    ...destination,
    music: settings.music,
  };
  await useRender.getState().launch({
    mode: 'edit',
    job: plan.job,
    start: (api) => lumvex().startRender(buildJobConfig({ ...job, api })),
    onStarted({ runId }) {
      noteEditRun(runId, clip);
      trackExport(runId, clip, plan.job.reuseTranscript === true);
    },
  });
}
