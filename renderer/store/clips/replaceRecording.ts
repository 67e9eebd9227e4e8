/*
 * Guards the ways in which the open recording can be swapped or thrown away. A swap goes through
 * refusals, the question about running work and the saving of the record, in that order, and
 * reaches openSource once none of them has stopped it. Starting over skips those steps and resets
 * the store after one question of its own. What runs is read from the store anew at each check,
 * because it can change while a dialog is open.
 */
import { lumvex } from '../../../bridge/client.ts';
import { plural } from '../../lib/format/plural.ts';
import { lengthOf } from '../../lib/media/lengthOf.ts';
import { mayReplace } from '../projects/replaceWork.ts';
import { showToast } from '../shell/toast.ts';
import { confirmAction } from '../shell/useConfirm.ts';
import { lengthRefusal, pictureRefusal, toldApart } from './source.ts';
import { useClips } from './useClips.ts';

const clips = useClips.getState;
const isSearching = (): boolean => clips().analysis.status === 'running';
const isExporting = (): boolean => clips().exporting;

/** Whether Clips does something that another recording would stop. */
export const isClipsBusy = (): boolean => isSearching() || isExporting();

const SEARCH_STOPS = {
  title: 'Stop looking for clips?',
  body: 'You are part-way through finding clips in this recording. Opening a different one stops that search; the tokens it reserved are handed back, and the clips you have already found stay saved.',
  cancelLabel: 'Keep looking',
};
const EXPORT_STOPS = {
  title: 'Stop exporting?',
  body: 'Clips of this recording are still being exported. Opening a different one stops that; the tokens of unfinished videos are handed back, and the finished ones stay.',
  cancelLabel: 'Keep exporting',
};

/** Asks before a run is stopped; true when nothing runs. */
const mayStopRuns = async (): Promise<boolean> =>
  !isClipsBusy() ||
  confirmAction({
    ...(isExporting() ? EXPORT_STOPS : SEARCH_STOPS),
    confirmLabel: 'Open another recording',
    danger: true,
  });

/**
 * Opens a recording in the place of the one that is open, unless it can't be read or the user keeps what runs.
 * `mayStop` when that was asked before.
 */
export async function replaceRecording(path: string, seedWords?: unknown, mayStop = false): Promise<void> {
  // With nothing open there is no work to lose, so the path goes straight to openSource. The
  // stream is probed when the length gave no refusal.
  if (clips().sourcePath) {
    const refusal = await toldApart(
      path,
      lengthRefusal(await lengthOf(path, { interactive: true })) ??
        pictureRefusal(await lumvex().clipsProbeStream(path)),
    );
    if (refusal) return void showToast(refusal, { tone: 'warn' });
    // Asked after the refusals, so nobody agrees to stop a run for a recording that is then turned
    // down.
    if (!mayStop && !(await mayStopRuns())) return;
    // The flush comes before isRecordSaved, which would otherwise judge edits that are still
    // waiting to be written.
    await clips().flushNow();
    if (!clips().isRecordSaved() && !(await mayReplace('clips'))) return;
  }
  await clips().openSource(path, seedWords);
}

export async function changeVideo(): Promise<void> {
  // Read before the dialog and the picker: a run that starts while the picker is open was never
  // asked about, so replaceRecording still asks.
  const isAsked = isClipsBusy();
  if (!(await mayStopRuns())) return;
  const path = await lumvex().pickVideo();
  if (path) await replaceRecording(path, undefined, isAsked);
}

export async function startOver(): Promise<void> {
  const count = clips().highlights.length;
  const body = isExporting()
    ? 'The export that is running now stops, and the clips found so far are thrown away. The tokens of unfinished videos are handed back.'
    : isSearching()
      ? 'The search that is running now stops, and the clips found so far are thrown away. The tokens it reserved are handed back.'
      : `The ${plural(count, 'clip', 'clips')} found for this recording, and any trimming you have done, are thrown away.`;
  const question = {
    title: 'Start over?',
    body,
    confirmLabel: 'Start over',
    cancelLabel: 'Keep working',
    danger: true,
  };
  // An idle store with no clips resets without a question; a running search asks even at zero
  // clips.
  if ((!isClipsBusy() && count === 0) || (await confirmAction(question))) clips().reset();
}
