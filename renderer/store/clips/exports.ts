/*
 * Runs the batch export of approved highlights: it prices them, queues one row per clip, starts
 * rows as lanes free up and settles their tokens at the end. exportApproved fills the rows and
 * calls pumpExports, which marks rows as running and hands them to launch. Pumping repeats after
 * each launch and after each engine event that matches a running row, until nothing is unfinished.
 * Async steps look their row up by id in the current state, so a cancelled or replaced row is
 * noticed. The folder of the last batch is shared by its launches and by later retries.
 */
import { hostExtras, lumvex } from '../../../bridge/client.ts';
import { exportShare } from '../../../shared/job/exportShare.ts';
import type { Highlight } from '../../../shared/records/clipsProject.ts';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import { clipOutputName } from '../../lib/clips/clipOutputName.ts';
import { selectedHighlight, withStatus } from '../../lib/clips/highlights.ts';
import { stem } from '../../lib/exports/outputPaths.ts';
import { changeClip } from '../../lib/queue/clipEdit.ts';
import { isUnfinished, nextToStart, runningPct } from '../../lib/runs/batch.ts';
import { createQuoter } from '../../lib/runs/createQuoter.ts';
import { batchCost } from '../../lib/runs/quotes.ts';
import { useAuth } from '../account/useAuth.ts';
import { closeExportDialog } from '../exports/useExportDialog.ts';
import { exportSettingsFor } from '../projects/modeLooks.ts';
import { handBackFailed } from '../runs/endJob.ts';
import { launchPaidRun, type StoppedRun, stopPaidRun } from '../runs/launchPaidRun.ts';
import { showToast } from '../shell/toast.ts';
import { autoEditCovers } from '../words/useAutoEditRuns.ts';
import { clipsHooks } from './clipsHooks.ts';
import type { ClipsExportRow, GetClips, SetClips } from './clipsState.ts';
import { openEpoch } from './epochs.ts';
import { exportJob, exportQuestion } from './exportJob.ts';
import { exportLanes } from './exportLanes.ts';
import { replacedRecording } from './replacedRecording.ts';
import { metadataOf } from './selectors.ts';

export interface ExportOperations {
  /** Prices every approved highlight. */
  refreshQuotes(): Promise<void>;
  /** Does nothing unless every approved highlight has a price and the balance covers them all. */
  exportApproved(): Promise<void>;
  /** Exports the failed rows again, under their old names; finished clips are not touched. */
  retryFailedExports(): void;
  cancelExports(): void;
  /** Stops the batch and its pricing, for a recording that is being closed. */
  forgetExports(): void;
  /** An export has paid for the transcript of that recording. */
  transcriptPaidFor(path: string | null, hash: string | null): void;
  onExportEvent(event: EngineEvent): void;
}

const PRICE_ROSE = 'The price has risen. Check it on the button and press again.';

type Place = Pick<ClipsExportRow, 'highlightId' | 'index' | 'outputPath'>;

/** Each attempt has an id of its own, so a late answer never lands on the row that replaced it. */
let attempts = 0;

const queuedRow = ({ highlightId, index, outputPath }: Place): ClipsExportRow => ({
  id: `export-${++attempts}`,
  highlightId,
  index,
  outputPath,
  status: 'queued',
  pct: 0,
  stage: '',
  outputs: [],
});

export function exportOperations(set: SetClips, get: GetClips): ExportOperations {
  let outputDir = '';
  const approved = (): Highlight[] => withStatus(get().highlights, 'approved');
  const quoter = createQuoter(
    () => approved().map((highlight) => ({ id: highlight.id, ...exportQuestion(get(), highlight) })),
    (quotes) => set({ quotes }),
  );

  // Rows are replaced, not mutated, so a row read before a note keeps its old fields; several
  // callers below depend on that.
  const note = (id: string, change: Partial<ClipsExportRow>): void =>
    set({ exports: changeClip(get().exports, id, (row) => ({ ...row, ...change })) });

  /** Also for a row that is no longer listed: its video exists all the same. */
  function finish({ id, metadata, outputPath }: ClipsExportRow, outputs: readonly string[]): void {
    const { exports, sourcePath, hash, transcriptPaidFor } = get();
    note(id, { status: 'done', pct: 1, outputs, jobId: undefined, holdsTokens: false });
    if (metadata)
      lumvex()
        .clipsWriteMetadata(outputs[0] ?? outputPath, metadata)
        .catch(() => {});
    // A row that is no longer listed may belong to another recording, so only a listed one marks
    // the open recording's transcript as paid.
    if (exports.some((row) => row.id === id)) transcriptPaidFor(sourcePath, hash);
  }

  // A null refund leaves the tokens marked as held; any number, even 0, releases them.
  const noteRefund = (id: string, refunded: number | null): void =>
    note(id, { refunded, holdsTokens: refunded === null });

  // The run may have finished before the stop reached it; then the row becomes done although it
  // was cancelled.
  function noteStop(row: ClipsExportRow, { finished, refunded }: StoppedRun): void {
    if (finished) finish(row, [row.outputPath]);
    else noteRefund(row.id, refunded);
  }

  async function launch(row: ClipsExportRow): Promise<void> {
    const { id, highlightId, outputPath } = row;
    // Read anew after each wait: cancelling changes the status and replacing the row changes the
    // id, and either ends this launch quietly.
    const isWanted = () => get().exports.some((one) => one.id === id && one.status === 'running');
    const replaced = await replacedRecording(get());
    if (!isWanted()) return;
    if (replaced) return note(id, { status: 'failed', error: replaced });
    await get().frameForExport(highlightId);
    if (!isWanted()) return;
    // Read only after the framing step, so that the job is built from the framing just made and
    // from the clip as it is now.
    const state = get();
    const highlight = selectedHighlight(state.highlights, highlightId);
    // Deleted while it waited for its turn.
    if (!highlight || !state.sourcePath)
      return set({ exports: state.exports.filter((one) => one.id !== id) });
    const settings = exportSettingsFor('clips');
    const paths = { inputPath: state.sourcePath, outputDir, outputPath };
    const job = exportJob(state, highlight, paths, settings);
    const metadata = metadataOf(state, highlight);
    // Noted before the launch, so that an engine event which ends the run finds the metadata on
    // its row.
    note(id, { metadata, holdsTokens: true });
    const result = await launchPaidRun({
      job: { mode: 'edit', ...exportQuestion(state, highlight) },
      start: (api) => lumvex().startRender(job(api)),
      isWanted,
      // Puts the run's ids on the row: onExportEvent finds it by runId, and cancelExports stops it
      // by jobId.
      onStarted: (run) => note(id, run),
    });
    // `row` is the copy from before the note above, so the metadata is added back for finish to
    // write.
    if (result.outcome === 'dropped') noteStop({ ...row, metadata }, result);
    if (result.outcome !== 'failed') return;
    note(id, { status: 'failed', error: result.message });
    noteRefund(id, result.refunded);
  }

  function pumpExports(): void {
    const { exports, exporting } = get();
    if (!exporting) return;
    if (!exports.some(isUnfinished)) {
      set({ exporting: false });
      void useAuth.getState().refresh();
    }
    const starting = nextToStart(exports, exportLanes());
    // Marked before launch is called, because launch gives up on a row that is not running and a
    // second pump must not pick the same row. With 5 queued rows and 2 lanes, 2 start now and
    // later pumps fill the lanes that come free.
    for (const id of starting) note(id, { status: 'running', stage: 'probe' });
    for (const row of exports.filter(({ id }) => starting.includes(id))) void launch(row).then(pumpExports);
  }

  const canStart = (highlights: readonly Highlight[]): boolean =>
    highlights.length > 0 && !get().exporting && !autoEditCovers(highlights.map(({ id }) => id));

  async function placeOf(highlight: Highlight, index: number, folder: string): Promise<Place> {
    const name = clipOutputName(stem(get().sourceName), index + 1, highlight.title);
    const outputPath = await hostExtras().clipsFreePath(`${folder}/${name}`, metadataOf(get(), highlight));
    return { highlightId: highlight.id, index, outputPath };
  }

  function cancelExports(): void {
    const { exports, exporting } = get();
    if (!exporting) return;
    // Done rows stay as they are. The rest lose their jobId here, so the loop below reads the old
    // rows to know which runs to stop.
    const cancelled = (row: ClipsExportRow): ClipsExportRow =>
      row.status === 'done' ? row : { ...row, status: 'cancelled', error: undefined, jobId: undefined };
    set({ exporting: false, exports: exports.map(cancelled) });
    // A launch that has no run yet stops by itself.
    for (const row of exports) if (row.jobId) void stopPaidRun(row).then((stop) => noteStop(row, stop));
  }

  return {
    refreshQuotes: quoter.refresh,
    cancelExports,

    async exportApproved() {
      const highlights = approved();
      const shown = batchCost(highlights, get().quotes);
      if (!canStart(highlights) || shown === null) return;
      const isCurrent = openEpoch.watch();
      await Promise.all([useAuth.getState().refresh(), quoter.refresh()]);
      // A clip may have been lengthened since, and the backend reserves what it costs now.
      const cost = batchCost(highlights, get().quotes);
      if (!isCurrent() || cost === null) return;
      // Compared with the price shown at the press: 40 that became 45 stops here, 40 that became
      // 35 goes on.
      if (cost > shown) return void showToast(PRICE_ROSE, { tone: 'warn' });
      if (cost > useAuth.getState().balance) return;
      const folder = await lumvex().outputDir();
      const places = await Promise.all(
        highlights.map((highlight, index) => placeOf(highlight, index, folder)),
      );
      // Asking for the folder and the names took time, in which the recording may have been closed
      // or another batch begun.
      if (!isCurrent() || !canStart(approved())) return;
      // Set only once the batch is certain to start, since launch reads it for these rows and for
      // later retries.
      outputDir = folder;
      closeExportDialog('clips');
      set({ exports: places.map(queuedRow), exporting: true });
      pumpExports();
    },

    retryFailedExports() {
      const { exports } = get();
      const failed = exports.filter(({ status }) => status === 'failed');
      if (failed.length === 0 || autoEditCovers(failed.map(({ highlightId }) => highlightId))) return;
      // queuedRow copies only the place of a row, so the new one has a fresh id and no old error,
      // run or refund. The flag is raised again because pumpExports does nothing without it.
      set({ exports: exports.map((row) => (failed.includes(row) ? queuedRow(row) : row)), exporting: true });
      pumpExports();
    },

    forgetExports() {
      quoter.cancel();
      cancelExports();
    },

    transcriptPaidFor(path, hash) {
      const state = get();
      // Path and hash must both match, as the payment may be for a recording that has since been
      // closed.
      if (!path || !state.transcriptUnpaid || state.sourcePath !== path || state.hash !== hash) return;
      set({ transcriptUnpaid: false });
      clipsHooks.onTranscriptPaid?.(path);
      void quoter.refresh();
    },

    onExportEvent(event) {
      // Events for a cancelled or finished row find nothing here and change nothing.
      const row = get().exports.find(({ runId, status }) => runId === event.runId && status === 'running');
      if (!row) return;
      if (event.type === 'stage')
        note(row.id, { stage: event.stage, pct: runningPct(exportShare(event.pct)) });
      if (event.type === 'done') finish(row, event.outputs);
      if (event.type === 'error') {
        note(row.id, { status: 'failed', error: event.message, jobId: undefined });
        // `row` still has the jobId that the note above cleared. The refund is noted when it
        // arrives; the next clip doesn't wait for it.
        if (row.jobId)
          void handBackFailed(row.jobId, event.stage).then((refunded) => noteRefund(row.id, refunded));
      }
      pumpExports();
    },
  };
}
