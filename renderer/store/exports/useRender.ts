import { create } from 'zustand';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { basename } from '../../lib/format/basename.ts';
import { withRefund } from '../../lib/runs/handBackNotices.ts';
import { readFailure } from '../../lib/runs/readFailure.ts';
import { appendStage, type StageLog, TERMINAL_STAGE_KEY } from '../../lib/runs/stages.ts';
import { handBackFailed } from '../runs/endJob.ts';
import {
  type LaunchResult,
  launchPaidRun,
  NOTHING_RESERVED,
  type PaidLaunch,
  type StoppedRun,
  stopPaidRun,
} from '../runs/launchPaidRun.ts';
import { showToast } from '../shell/toast.ts';
import { closeExportDialog } from './useExportDialog.ts';

interface RenderCard {
  /** The card shows nothing while idle. */
  status: 'idle' | 'running' | 'done' | 'error';
  stage: string;
  pct: number;
  outputs: readonly string[];
  error: string | null;
  stageLog: StageLog;
  failedStage: string | null;
  startedAt: number | null;
  refunded: number | null;
}

interface CardLaunch extends Pick<PaidLaunch, 'job' | 'start'>, Partial<Pick<PaidLaunch, 'onStarted'>> {
  mode: ProjectMode;
  /** What the job waits for, before anything is reserved. */
  ready?(): Promise<void>;
}

interface RenderState extends RenderCard {
  /** Which mode launched the run. */
  flow: { mode: ProjectMode };
  /** An export is under way, on the card or without it. */
  exporting: boolean;
  /** Opens the card and launches a paid export on it; an earlier export goes on without the card. */
  launch(launch: CardLaunch): Promise<LaunchResult>;
  onEvent(event: EngineEvent): void;
  cancel(): void;
  /** "Close" and "Run in background": a run goes on, and its end brings the card back. */
  dismiss(): void;
}

/** One press on Export. */
interface Export {
  runId?: string;
  jobId?: string;
  cancelled?: true;
  /** Nothing is reserved, and nobody waits for what it waits for. */
  preparing?: boolean;
}

const DEFAULT_FLOW: RenderState['flow'] = { mode: 'edit' };

const IDLE: RenderCard = {
  status: 'idle',
  stage: '',
  pct: 0,
  outputs: [],
  error: null,
  stageLog: [],
  failedStage: null,
  startedAt: null,
  refunded: null,
};

let onCard: Export | null = null;
/** By run id, also those that lost the card to a newer export. */
const running = new Map<string, Export>();

/** Whether an event that no mode owns belongs to an export of this store. */
export const renderTakesOrphan = ({ runId }: EngineEvent): boolean => running.has(runId);

/** Also an export without the card. */
export const isExporting = (mode: ProjectMode): boolean => {
  const { exporting, flow } = useRender.getState();
  return exporting && flow.mode === mode;
};

const warnOfFormer = (message: string, refunded: number | null): void =>
  void showToast(withRefund(`An earlier export failed. ${readFailure(message).sentence}`, refunded), {
    tone: 'warn',
  });

function tellStop({ finished, refunded }: StoppedRun): void {
  if (finished) showToast('The export had already finished, so it was saved and charged.', { tone: 'warn' });
  else showToast(withRefund('Export cancelled.', refunded), { ms: 5000 });
}

/** The single export that the progress card follows. */
export const useRender = create<RenderState>((set, get) => {
  const underWay = new Set<Export>();

  function end(run: Export): void {
    underWay.delete(run);
    set({ exporting: underWay.size > 0 });
  }

  async function fail(run: Export, stage: string, message: string): Promise<void> {
    const wasOnCard = run === onCard;
    // The card may show this much later, when its mode is open again.
    const stageLog = appendStage(get().stageLog, TERMINAL_STAGE_KEY, Date.now());
    if (wasOnCard) set({ status: 'error', error: message, stage, failedStage: stage, stageLog });
    const refunded = run.jobId ? await handBackFailed(run.jobId, stage) : null;
    if (!wasOnCard) warnOfFormer(message, refunded);
    else if (run === onCard && get().status === 'error') set({ refunded });
  }

  function finish(run: Export, outputs: readonly string[]): void {
    if (run !== onCard)
      return void showToast(`Exported ${basename(outputs[0] ?? 'your video')}`, { ms: 5000 });
    set({
      status: 'done',
      pct: 1,
      outputs,
      stageLog: appendStage(get().stageLog, TERMINAL_STAGE_KEY, Date.now()),
    });
  }

  return {
    ...IDLE,
    flow: DEFAULT_FLOW,
    exporting: false,

    async launch({ mode, job, ready, start, onStarted }) {
      closeExportDialog(mode);
      const run: Export = {};
      onCard = run;
      underWay.add(run);
      set({
        ...IDLE,
        exporting: true,
        status: 'running',
        flow: { mode },
        stage: 'probe',
        startedAt: Date.now(),
      });
      if (ready) {
        run.preparing = true;
        await ready();
        run.preparing = false;
        if (run.cancelled) return { outcome: 'dropped', ...NOTHING_RESERVED };
      }
      const result = await launchPaidRun({
        job,
        start,
        isWanted: () => !run.cancelled,
        onStarted(started) {
          running.set(started.runId, Object.assign(run, started));
          onStarted?.(started);
        },
      });
      if (result.outcome !== 'started') end(run);
      if (result.outcome === 'dropped') tellStop(result);
      if (result.outcome === 'failed') {
        const { message, refunded } = result;
        if (run === onCard)
          set({ status: 'error', error: message, stage: 'start', failedStage: 'start', refunded });
        else warnOfFormer(message, refunded);
      }
      return result;
    },

    onEvent(event) {
      const run = running.get(event.runId);
      if (!run) return;
      if (event.type === 'done' || event.type === 'error') {
        running.delete(event.runId);
        end(run);
      }
      if (event.type === 'done') finish(run, event.outputs);
      else if (event.type === 'error') void fail(run, event.stage, event.message);
      else if (event.type === 'stage' && run === onCard) {
        const { stage, pct } = event;
        set({ stage, pct, stageLog: appendStage(get().stageLog, stage, Date.now()) });
      }
    },

    cancel() {
      const run = onCard;
      if (!run || get().status !== 'running') return;
      run.cancelled = true;
      onCard = null;
      set(IDLE);
      end(run);
      if (run.preparing) tellStop(NOTHING_RESERVED);
      // Without an id the launch is still under way, and stops its run by itself.
      if (run.runId && running.delete(run.runId)) void stopPaidRun(run).then(tellStop);
    },

    dismiss: () => set({ status: 'idle' }),
  };
});
