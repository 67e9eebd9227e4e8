import { lumvex } from '../../../bridge/client.ts';
import { defaultOutputPath } from '../../lib/exports/outputPaths.ts';
import { buildJobConfig } from '../../lib/jobs/buildJobConfig.ts';
import { maxPeopleForJob } from '../../lib/jobs/framingOptions.ts';
import { planClipExport } from '../../lib/jobs/planClipExport.ts';
import { withoutSample } from '../../lib/looks/withoutSample.ts';
import { clipCuts } from '../../lib/pieces/clipCuts.ts';
import type { PreviewEntry } from '../../lib/queue/previewEntry.ts';
import { reframeRequest } from '../../lib/queue/previewRequests.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { zoomsOn } from '../../lib/zooms/zoomList.ts';
import { withRecordingFixes } from '../captions/useSourceCorrections.ts';
import { askDestination } from '../exports/askDestination.ts';
import { clipJobSettings } from '../exports/clipJobSettings.ts';
import { useRender } from '../exports/useRender.ts';
import { framingLanded, previewEnded } from '../previews/framingLanded.ts';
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

/** What an export ships stays as it was when it was asked for, whatever the user does meanwhile. */
interface AskedExport {
  clip: QueueClip;
  preview: PreviewEntry | undefined;
  settings: ExportSettings;
}

function planOf({ clip, preview, settings }: AskedExport) {
  const fixed = preview?.status === 'ready' ? withRecordingFixes(clip) : clip;
  const reframe = useReframe.getState().byClip[clip.id];
  return { fixed, plan: planClipExport({ clip: fixed, preview, reframe, settings }) };
}

/**
 * Waits for the framing under a clip's zooms, and for the words that tell who talks: without it they would enlarge the
 * middle of the picture, which may hold nobody.
 */
async function framedForZooms(asked: AskedExport): Promise<AskedExport> {
  const { clip, settings } = asked;
  const { speakerTracking, peopleCount } = settings;
  if (!zoomsOn(clip) || clip.reframeTimeline || !speakerTracking) return asked;
  await previewEnded(usePreview, clip.id);
  const preview = asked.preview?.status === 'ready' ? asked.preview : usePreview.getState().byClip[clip.id];
  const words = preview?.words ?? [];
  const cuts = clipCuts(words, clip.wordEdits, preview?.fillerWords);
  const maxPeople = maxPeopleForJob(peopleCount);
  const request = reframeRequest(clip, { live: true, speakerTracking, words, cuts, maxPeople });
  const { generate } = useReframe.getState();
  if (request)
    await framingLanded(clip.id, () =>
      generate(clip.id, request.path, words, request.trim, maxPeople, null, { background: true }),
    );
  return { ...asked, preview };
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
  // Behind the save dialog the window may have turned to another mode, whose look the user didn't see.
  const settings = exportSettingsFor('edit');
  const asked = { clip, preview, settings };
  const { plan } = planOf(asked);
  if (plan.refusal) warn(plan.refusal);
  return plan.refusal ? null : { ...asked, job: plan.job };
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
  const { clip, settings, job } = ready;
  const title = withoutSample(useEditor.getState().titleFor(clip.id, settings.title));
  const described = (asked: AskedExport) => {
    const { fixed, plan } = planOf(asked);
    return clipJobSettings({ ...asked, clip: fixed }, plan, title);
  };
  let shipped = described(ready);
  await useRender.getState().launch({
    mode: 'edit',
    job,
    async ready() {
      shipped = described(await framedForZooms(ready));
    },
    start: (api) =>
      lumvex().startRender(buildJobConfig({ ...shipped, ...destination, music: settings.music, api })),
    onStarted({ runId }) {
      noteEditRun(runId, clip);
      trackExport(runId, clip, job.reuseTranscript);
    },
  });
}
