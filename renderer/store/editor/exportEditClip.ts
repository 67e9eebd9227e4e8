import { lumvex } from '../../../bridge/client.ts';
import { defaultOutputPath } from '../../lib/exports/outputPaths.ts';
import { buildJobConfig } from '../../lib/jobs/buildJobConfig.ts';
import { maxPeopleForJob } from '../../lib/jobs/framingOptions.ts';
import { type ClipToExport, planClipExport } from '../../lib/jobs/planClipExport.ts';
import { clipCuts } from '../../lib/pieces/clipCuts.ts';
import { reframeRequest } from '../../lib/queue/previewRequests.ts';
import { zoomsOn } from '../../lib/zooms/zoomList.ts';
import { withRecordingFixes } from '../captions/useSourceCorrections.ts';
import { askDestination } from '../exports/askDestination.ts';
import { clipJobSettings } from '../exports/clipJobSettings.ts';
import { useRender } from '../exports/useRender.ts';
import { framingLanded } from '../previews/framingLanded.ts';
import { usePreview } from '../previews/usePreview.ts';
import { useReframe } from '../previews/useReframe.ts';
import { type ExportSettings, exportSettingsFor } from '../projects/modeLooks.ts';
import { renewReplaced } from '../queue/renewReplaced.ts';
import { trackExport } from '../runs/paidTranscripts.ts';
import { showToast } from '../shell/toast.ts';
import { autoEditCovers } from '../words/useAutoEditRuns.ts';
import { noteEditRun } from './editRuns.ts';
import { selectedClip } from './queue.ts';
import { useEditor } from './useEditor.ts';

const warn = (text: string): void => void showToast(text, { tone: 'warn' });

const clipOf = (clipId: string | undefined) => useEditor.getState().queue.find(({ id }) => id === clipId);

interface PlannedClip extends Pick<ClipToExport, 'clip' | 'preview'> {
  settings: ExportSettings;
}

const planOf = ({ clip, preview, settings }: PlannedClip) =>
  planClipExport({ clip, preview, reframe: useReframe.getState().byClip[clip.id], settings });

/** Without the clip's framing, its zooms would enlarge the middle of the picture, which may hold nobody. */
async function framingForZooms({ clip, preview, settings }: PlannedClip): Promise<void> {
  const { speakerTracking, peopleCount } = settings;
  const words = preview?.status === 'ready' ? preview.words : null;
  const cuts = clipCuts(preview?.words, clip.wordEdits, preview?.fillerWords);
  const maxPeople = maxPeopleForJob(peopleCount);
  const live = zoomsOn(clip) && !clip.reframeTimeline;
  const asked = reframeRequest(clip, { live, speakerTracking, words, cuts, maxPeople });
  if (!asked) return;
  const { generate } = useReframe.getState();
  await framingLanded(clip.id, () =>
    generate(clip.id, asked.path, asked.words, asked.trim, maxPeople, null, { background: true }),
  );
}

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
  const fixed = preview?.status === 'ready' ? withRecordingFixes(clip) : clip;
  // Behind the save dialog the window may have turned to another mode, whose look the user didn't see.
  const settings = exportSettingsFor('edit');
  const planned = { clip: fixed, preview, settings };
  const plan = planOf(planned);
  if (plan.refusal) warn(plan.refusal);
  return plan.refusal ? null : { clip, planned, plan };
}

/**
 * Exports the selected clip of the Edit queue.
 * 1. Asks where to save it; nothing is reserved before that.
 * 2. Plans what the job ships (`planClipExport`), from the clip as it is once the dialog has closed.
 * 3. Launches it on the progress card (`useRender`), which waits for the framing where zooms need it, reserves the
 *    tokens and follows the run.
 */
export async function exportEditClip(): Promise<void> {
  const asked = await prepare(selectedClip(useEditor.getState())?.id);
  const destination = asked && (await askDestination((folder) => defaultOutputPath(folder, asked.clip.name)));
  const ready = destination && (await prepare(asked.clip.id));
  if (!ready) return;
  const { clip, planned, plan } = ready;
  const { settings } = planned;
  const job = {
    ...clipJobSettings(planned.clip, plan, useEditor.getState().titleFor(clip.id, settings.title), settings),
    ...destination,
    music: settings.music,
  };
  await useRender.getState().launch({
    mode: 'edit',
    job: plan.job,
    ready: () => framingForZooms(planned),
    start: (api) => lumvex().startRender(buildJobConfig({ ...job, ...planOf(planned).framing, api })),
    onStarted({ runId }) {
      noteEditRun(runId, clip);
      trackExport(runId, clip, plan.job.reuseTranscript === true);
    },
  });
}
