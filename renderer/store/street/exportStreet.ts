/*
 * Exports the street cut as one video file. The cut is checked against the export rules, a save
 * path is asked for, and after a second check the cut is described as a job, priced by its length
 * and launched through the shared render store. Refusals and failures end up as the street store's
 * `error`.
 */
import { lumvex } from '../../../bridge/client.ts';
import type { StreetJob } from '../../../shared/records/renderJob.ts';
import { streetLayoutKey } from '../../lib/framing/layoutKeys.ts';
import { exportWatermark, jobLook } from '../../lib/jobs/buildJobConfig.ts';
import { cappedResolution, STREET_MAX_RESOLUTION } from '../../lib/jobs/exportOptions.ts';
import { withRefund } from '../../lib/runs/handBackNotices.ts';
import { assembledDuration } from '../../lib/street/cut/assemble.ts';
import { assembledWords } from '../../lib/street/cut/cutWords.ts';
import { exportRefusal, pricedJob } from '../../lib/street/exportRules.ts';
import { exportReframeTimelines } from '../../lib/street/framing/streetDoc.ts';
import { questionShown } from '../../lib/street/questionShown.ts';
import { revealFor, streetTitleFor, titleFromQuestion } from '../../lib/street/setup.ts';
import { askDestination } from '../exports/askDestination.ts';
import { useRender } from '../exports/useRender.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import { exportSettingsFor } from '../projects/modeLooks.ts';
import { piecesOf, setStreet, street } from './streetState.ts';
import { useStreetInterview } from './useStreetInterview.ts';

const FILE_NAME = 'street-interview.mp4';

const cutSec = (): number => assembledDuration(piecesOf(street()));

/**
 * Also shows the reason in the store. An allowed cut leaves an older error standing, which goes
 * once the export begins.
 */
function isRefused(): boolean {
  const error = exportRefusal(cutSec());
  if (error) setStreet({ error });
  return error !== null;
}

/** The cut as the stage shows it now. */
function describeCut(): Omit<StreetJob, 'api' | 'outputDir' | 'outputPath'> {
  const { sources } = street();
  const pieces = piecesOf(street());
  // Segments name their interview by its index in this list, so unused interviews must be gone
  // before the indexes are taken. If c plays before b and a isn't used, this is [b, c] and the
  // segments get sources 1 and 0. It must not be empty, as the first entry becomes `input`; the
  // refusal check sees to that.
  const used = sources.filter(({ id }) => pieces.some(({ sourceId }) => sourceId === id));
  const { caption, title, resolution, bitrate, fps, watermark, pictureLook, music } =
    exportSettingsFor('street');
  const { options } = useStreetInterview.getState();
  return {
    mode: 'street',
    input: used[0]!.path,
    inputs: used.map(({ path }) => path),
    segments: pieces.map(({ sourceId, start, end }) => ({
      source: used.findIndex(({ id }) => id === sourceId),
      start,
      end,
    })),
    captions: caption,
    title: questionShown(options.questionText, title.enabled)
      ? titleFromQuestion(options, title)
      : { ...title, enabled: false },
    resolution: cappedResolution(resolution, STREET_MAX_RESOLUTION),
    bitrate,
    fps,
    watermark: exportWatermark(watermark),
    pictureLook: jobLook(pictureLook),
    music,
    words: assembledWords(pieces, sources),
    reframeTimelines: exportReframeTimelines(used, useLayoutDoc.getState().byClip, streetLayoutKey),
    imageReveal: revealFor(options),
    streetTitle: streetTitleFor(options),
  };
}

/** Exports the cut on the progress card. Answers the run's id, or null when none was started. */
export async function exportVideo(): Promise<string | null> {
  if (isRefused()) return null;
  const destination = await askDestination((folder) => `${folder}/${FILE_NAME}`);
  // The cut may have changed behind the save dialog.
  if (!destination || isRefused()) return null;
  // Nothing is awaited between the last check, this description and the pricing, so all three see
  // the same cut. Edits made while the render is being started don't reach this job.
  const cut = describeCut();
  setStreet({ rendering: true, error: null });
  const result = await useRender.getState().launch({
    mode: 'street',
    job: pricedJob(cutSec()),
    start: (api) => lumvex().startRender({ ...cut, ...destination, api }),
  });
  setStreet({ rendering: false });
  if (result.outcome === 'failed') {
    setStreet({ error: withRefund(result.message, result.refunded) });
    // The message now stands in the street store, so the card needn't show it too. The render
    // state is read afresh after the wait, and a card that belongs to another mode is left alone.
    const { status, flow, dismiss } = useRender.getState();
    if (status === 'error' && flow.mode === 'street') dismiss();
  }
  return result.outcome === 'started' ? result.runId : null;
}
