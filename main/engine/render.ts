import { mkdtempSync, rmSync } from 'node:fs';
import { readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import {
  OVERLAY_MANIFEST_FILE,
  OVERLAY_REQUEST_FILE,
  type OverlayManifest,
  type OverlayRequest,
} from '../../shared/records/overlays.ts';
import type { RenderJob } from '../../shared/records/renderJob.ts';
import type { Logger } from '../logging/logger.ts';
import { engineErrorCode } from './engineErrorCode.ts';
import { friendlyEngineError, stderrTail } from './engineStderr.ts';
import { removeWorkdir, writeJobWithWords } from './jobFiles.ts';
import { cancelledRenderParts } from './outputPaths.ts';
import type { PassResult, RunPass } from './runPass.ts';
import type { Runs } from './runs.ts';
import { claimWorkFolder, WORK_FOLDER_PREFIX } from './workFolders.ts';

export type SendEvent = (event: EngineEvent) => void;

export interface RenderServices {
  runs: Runs;
  runPass: RunPass;
  /** Makes ready what draws the layers, while the first pass still runs. */
  prepareOverlays: () => void;
  renderOverlays: (
    request: OverlayRequest,
    workdir: string,
    isCancelled: () => boolean,
  ) => Promise<OverlayManifest>;
  sweepOnce: (log: Logger) => Promise<number>;
}

const errorText = (error: unknown): string => (error instanceof Error ? error.message : String(error));

/** What a pass that ended without a word is reported with: its last words, or how it ended. */
export function silentEndMessage(result: PassResult): string {
  const raw =
    stderrTail(result.stderr) ||
    (result.signal ? `engine exited with signal ${result.signal}` : `engine exited with code ${result.code}`);
  return friendlyEngineError(raw) + raw;
}

/** Sends one coded failure of a run and logs it. */
export function reportFailure(
  { runId, send, log, mode }: { runId: string; send: SendEvent; log: Logger; mode?: string },
  stage: string,
  message: string,
  detail: { logged?: string; exitCode?: number | null } = {},
): void {
  const code = engineErrorCode(stage, message, mode);
  const { logged = message, ...rest } = detail;
  log.error(`[${code}] ${logged}`, { runId, ...rest });
  send({ type: 'error', runId, stage, message: `${message} (${code})` });
}

/** Pass "analyze", the layers drawn by the host, pass "composite". Never rejects. */
export async function runTwoPass(
  services: RenderServices,
  run: { jobPath: string; workdir: string; runId: string; send: SendEvent; log: Logger; mode?: string },
): Promise<void> {
  const { runs, runPass, renderOverlays } = services;
  const { jobPath, workdir, runId, send, log, mode } = run;
  const isCancelled = (): boolean => runs.cancelled.has(runId);

  const startPass = async (pass: string): Promise<PassResult | null> => {
    try {
      return await runPass({ pass, jobPath, workdir, runId, onEvent: send, log, mode });
    } catch (error) {
      const message = errorText(error);
      if (!isCancelled()) reportFailure(run, 'spawn', message, { logged: `engine spawn failed: ${message}` });
      return null;
    }
  };

  const analyzed = await startPass('analyze');
  if (!analyzed || isCancelled()) return;
  if (analyzed.code !== 0) {
    if (!analyzed.sawError) {
      reportFailure(run, 'analyze', silentEndMessage(analyzed), { exitCode: analyzed.code });
    }
    return;
  }

  send({ type: 'stage', runId, stage: 'overlay-render', pct: 0.88, message: 'rendering overlays' });
  try {
    const request: OverlayRequest = JSON.parse(await readFile(join(workdir, OVERLAY_REQUEST_FILE), 'utf8'));
    const manifest = await renderOverlays(request, workdir, isCancelled);
    await writeFile(join(workdir, OVERLAY_MANIFEST_FILE), JSON.stringify(manifest));
  } catch (error) {
    if (isCancelled()) return;
    const message = errorText(error);
    reportFailure(run, 'overlay-render', message, { logged: `overlay render failed: ${message}` });
    return;
  }
  if (isCancelled()) return;

  const composited = await startPass('composite');
  if (!composited) return;
  if (composited.sawDone) log.info('engine render done', { runId });
  else if (!composited.sawError && !isCancelled()) {
    reportFailure(run, 'composite', silentEndMessage(composited), { exitCode: composited.code });
  }
}

/** Starts an export; the answer comes when it has ended, in any way. Fails at once when no job can be written. */
export function startRender(
  services: RenderServices,
  { job, runId, send, log }: { job: RenderJob; runId: string; send: SendEvent; log: Logger },
): Promise<void> {
  const { runs, sweepOnce } = services;
  const workdir = mkdtempSync(join(tmpdir(), WORK_FOLDER_PREFIX));
  let jobPath: string;
  try {
    claimWorkFolder(workdir);
    jobPath = writeJobWithWords(job, workdir).jobPath;
  } catch (error) {
    rmSync(workdir, { recursive: true, force: true });
    throw error;
  }
  void sweepOnce(log);
  services.prepareOverlays();
  runs.liveRuns.set(runId, job.api);
  return runTwoPass(services, { jobPath, workdir, runId, send, log, mode: job.mode }).finally(() => {
    if (runs.cancelled.has(runId)) {
      for (const part of cancelledRenderParts(job)) {
        rm(part, { force: true, maxRetries: 5, retryDelay: 200 }).catch(() => {});
      }
    }
    runs.cancelled.delete(runId);
    runs.liveRuns.delete(runId);
    removeWorkdir(workdir);
  });
}
