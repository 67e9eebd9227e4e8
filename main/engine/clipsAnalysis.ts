import { mkdirSync } from 'node:fs';
import type { ClipsAnalyzeJob } from '../../shared/records/renderJob.ts';
import type { Logger } from '../logging/logger.ts';
import { removeJobFiles, writeJobWithWords } from './jobFiles.ts';
import { type RenderServices, reportFailure, type SendEvent, silentEndMessage } from './render.ts';
import { claimWorkFolder, clipsWorkdirFor } from './workFolders.ts';

/** Starts the engine's analysis of a long recording; the answer comes when it has ended, in any way. */
export function startClipsAnalyze(
  { runs, runPass, sweepOnce }: Pick<RenderServices, 'runs' | 'runPass' | 'sweepOnce'>,
  { job, runId, send, log }: { job: ClipsAnalyzeJob; runId: string; send: SendEvent; log: Logger },
): Promise<void> {
  const workdir = clipsWorkdirFor(job.input);
  mkdirSync(workdir, { recursive: true, mode: 0o700 });
  // Before the sweep starts: a folder reused after a day would else be swept away under the engine.
  claimWorkFolder(workdir);
  const { jobPath, written } = writeJobWithWords(job, workdir);
  void sweepOnce(log);
  runs.liveRuns.set(runId, job.api);
  const run = { runId, send, log };

  const analyze = async (): Promise<void> => {
    try {
      const result = await runPass({ pass: 'all', jobPath, workdir, runId, onEvent: send, log });
      if (result.sawDone || result.sawError || runs.cancelled.has(runId)) return;
      reportFailure(run, 'clips', silentEndMessage(result), { exitCode: result.code });
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      if (!runs.cancelled.has(runId)) {
        reportFailure(run, 'spawn', message, { logged: `engine spawn failed: ${message}` });
      }
    }
  };

  return analyze().finally(() => {
    runs.cancelled.delete(runId);
    runs.liveRuns.delete(runId);
    removeJobFiles(written);
  });
}
