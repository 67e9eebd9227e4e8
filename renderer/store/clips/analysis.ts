import { hostExtras, lumvex } from '../../../bridge/client.ts';
import type { JobDescription } from '../../../shared/job/jobDescription.ts';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import type { ClipsAnalysis } from '../../../shared/records/renderJob.ts';
import { shownSpans } from '../../lib/clips/addFound.ts';
import { nicheText } from '../../lib/clips/clipsRecord.ts';
import { liveHighlightsOf, regionSpanSec, selectedHighlight } from '../../lib/clips/highlights.ts';
import { mergeFound } from '../../lib/clips/mergeFound.ts';
import { foundHighlights } from '../../lib/clips/readHighlights.ts';
import { basename } from '../../lib/format/basename.ts';
import type { SearchedRecording } from '../../lib/runs/openJobs.ts';
import { appendStage } from '../../lib/runs/stages.ts';
import { askLeftTab } from '../../lib/shell/panelAsks.ts';
import { emptyHistory } from '../../lib/undo/history.ts';
import { sanitizeWords } from '../../lib/words/sanitizeWords.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import { useReframe } from '../previews/useReframe.ts';
import { handBackFailed } from '../runs/endJob.ts';
import { launchPaidRun, stopPaidRun } from '../runs/launchPaidRun.ts';
import { isStillSearched, type RecoverSearch } from '../runs/recoverOpenJobs.ts';
import { showToast } from '../shell/toast.ts';
import {
  type ClipsAnalysisRun,
  type ClipsFields,
  type GetClips,
  IDLE_ANALYSIS,
  type SetClips,
} from './clipsState.ts';
import { analyzeEpoch, prefetchEpoch } from './epochs.ts';
import { readAnalysis, recoverSearch } from './recoverSearch.ts';
import { replacedRecording } from './replacedRecording.ts';
import { analysisReusesTranscript, framingKeyOf } from './selectors.ts';
import { vocabularySteps } from './vocabularySteps.ts';

const UNREADABLE_RESULT = "Couldn't read analysis results. (LMX-CLIPS-6002)";

export interface AnalysisOperations {
  /** Starts the paid search for highlights. */
  analyze(): Promise<void>;
  cancelAnalyze(): void;
  onAnalysisEvent(event: EngineEvent): void;
  /** Shows what a search found in the open recording. */
  takeFound(found: ClipsAnalysis): void;
  recoverSearch: RecoverSearch;
}

/** What the search is priced and reserved on. */
export const searchJob = (state: ClipsFields): JobDescription => ({
  mode: 'clips',
  durationSec: Math.round(regionSpanSec(state.region, state.durationSec)),
  reuseTranscript: analysisReusesTranscript(state),
});

export function analysisOperations(set: SetClips, get: GetClips): AnalysisOperations {
  /** The running search began with a transcript, which only its result may replace. */
  let keepsTranscript = false;

  const note = (change: Partial<ClipsAnalysisRun>): void =>
    set({ analysis: { ...get().analysis, ...change } });

  const fail = (change: Partial<ClipsAnalysisRun>): void =>
    set({ analysis: { ...get().analysis, ...change, status: 'failed' }, liveHighlights: [] });

  function takeFound(found: ClipsAnalysis): void {
    const state = get();
    const { changed, newIds, droppedIds } = mergeFound(state, found);
    const { highlights } = changed;
    const survivor = selectedHighlight(highlights, state.selectedId);
    const selected = survivor ?? liveHighlightsOf(highlights)[0];
    // A search of an earlier page may end while another one runs, whose beginning must not replace these words.
    keepsTranscript = true;
    set({
      ...changed,
      newIds,
      selectedId: selected?.id ?? null,
      ...(selected && !survivor && { playhead: selected.start }),
      // An undo of an earlier step would take the new clips away.
      history: emptyHistory(),
    });
    const droppedKeys = droppedIds.map((id) => framingKeyOf(state, id));
    for (const key of droppedKeys) useLayoutDoc.getState().clear(key);
    useReframe.getState().clear(...droppedKeys);
    // Half of a correction's step: an undo would forget the word and leave the transcript as it is.
    vocabularySteps.clear();
    if (selected) void state.ensureLayoutDraft(selected.id);
    void state.prefetchFraming();
  }

  async function finish(file: string | undefined | Promise<string | null>): Promise<void> {
    // Another recording may open while the file is read.
    const isCurrent = analyzeEpoch.watch();
    const { jobId } = get().analysis;
    try {
      const found = await readAnalysis((await file) ?? '');
      if (!isCurrent()) return;
      takeFound(found);
      set({ analysis: IDLE_ANALYSIS, liveHighlights: [] });
      if (jobId) await get().keepFound(jobId);
    } catch {
      if (isCurrent()) fail({ error: UNREADABLE_RESULT });
    }
  }

  async function handBack(stage: string, message: string): Promise<void> {
    const { runId, jobId } = get().analysis;
    fail({ error: message, failedStage: stage, jobId: null, refunded: null });
    const refunded = jobId ? await handBackFailed(jobId, stage) : null;
    if (refunded && get().analysis.runId === runId) note({ refunded });
  }

  async function stop(run: ClipsAnalysisRun, recording: SearchedRecording): Promise<void> {
    const { finished } = await stopPaidRun(run);
    if (!run.jobId || !finished) return;
    // It is charged, and its result was still being read.
    if ((await get().recoverSearch(run.jobId, recording)) === 'kept')
      showToast(`The search had already finished, so its clips are in “${basename(recording.path)}”.`);
  }

  return {
    recoverSearch: (jobId, recording) => recoverSearch(get, jobId, recording),

    async analyze() {
      const { status, jobId } = get().analysis;
      if (status === 'failed' && jobId) {
        // It is charged, and its result could not be read: perhaps it can now.
        note({ status: 'running' });
        await finish(hostExtras().clipsResultOf(jobId));
        if (get().analysis.status !== 'failed') return;
      }
      const state = get();
      const { sourcePath: input, hash, durationSec, region, words, transcriptBegun, highlights } = state;
      if (!input || !hash || state.analysis.status === 'running' || isStillSearched(hash, input)) return;
      state.cancelAnalyze();
      // Else the first words would bring the transcript forward, over the clips as they are found.
      askLeftTab('clips', 'media');
      prefetchEpoch.next();
      const isWanted = analyzeEpoch.watch();
      const job = searchJob(state);
      keepsTranscript = words.length > 0 && !transcriptBegun;
      const niche = nicheText(state.niche);
      note({ status: 'running', stage: 'probe', message: 'starting', startedAt: Date.now() });
      const replaced = await replacedRecording(state);
      if (!isWanted()) return;
      if (replaced) return fail({ error: replaced });
      const result = await launchPaidRun({
        job,
        start: (api) =>
          lumvex().clipsAnalyze({
            mode: 'clips',
            input,
            api,
            ...(job.reuseTranscript && { words: [...words] }),
            ...(region && { region }),
            ...(niche && { niche }),
            ...(highlights.length > 0 && { shown: shownSpans(highlights) }),
          }),
        isWanted,
        onStarted: note,
        recording: { path: input, hash, durationSec },
      });
      if (result.outcome === 'failed' && isWanted())
        fail({ error: result.message, refunded: result.refunded });
    },

    cancelAnalyze() {
      analyzeEpoch.next();
      const { analysis, sourcePath: path, hash, durationSec } = get();
      if (analysis.status === 'idle') return;
      set({ analysis: IDLE_ANALYSIS, liveHighlights: [] });
      // A launch that has no run yet stops by itself.
      if (analysis.jobId && path && hash) stop(analysis, { path, hash, durationSec }).catch(() => {});
    },

    onAnalysisEvent(event) {
      const { analysis, runSeq } = get();
      if (analysis.status !== 'running') return;
      switch (event.type) {
        case 'stage': {
          const { stage, pct, message } = event;
          return note({ stage, pct, message, stageLog: appendStage(analysis.stageLog, stage, Date.now()) });
        }
        case 'partial':
          return set({ liveHighlights: foundHighlights(event.highlights, runSeq + 1) });
        case 'words':
          if (!analysis.firstWords) note({ firstWords: { at: Date.now(), pct: analysis.pct } });
          // A search that is cancelled or fails gives its tokens back. Its words must then neither count as paid, nor
          // have replaced a whole transcript with the beginning of one.
          if (keepsTranscript) return;
          return set({
            words: sanitizeWords(event.words, 'clips:streamedWords'),
            transcriptUnpaid: true,
            transcriptBegun: true,
          });
        case 'error':
          return void handBack(event.stage, event.message);
        case 'done':
          void finish(event.outputs[0]);
      }
    },

    takeFound,
  };
}
