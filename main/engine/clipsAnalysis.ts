import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import type { ClipsAnalyzeJob } from '../../shared/records/renderJob.ts';
import type { RunEnding } from '../../shared/records/runEnding.ts';
import { holdRun } from './holdRun.ts';
import { removeJobFiles, writeJobWithWords } from './jobFiles.ts';
import type { RenderServices } from './render.ts';
import { type RunReport, reportFailedStart, reportSilentEnd } from './runFailures.ts';
import { claimWorkFolder, clipsWorkdirFor, privateFolder } from './workFolders.ts';

/** Starts the engine's analysis of a long recording; the answer comes when it has ended, in any way. */
export function startClipsAnalyze(
  services: Pick<
    RenderServices,
    'runs' | 'begin' | 'handBack' | 'charge' | 'runPass' | 'sweepEngineWorkdirsOnce' | 'keepSearchResult'
  >,
  { job, ...run }: RunReport & { job: ClipsAnalyzeJob },
): Promise<void> {
  const { runs, runPass, sweepEngineWorkdirsOnce } = services;
  const { runId, send, log } = run;
  const workdir = privateFolder(clipsWorkdirFor(job.input));
  // Before the sweep starts: a folder reused after a day would else be swept away under the engine.
  claimWorkFolder(workdir);
  const { jobPath, written } = writeJobWithWords(job, workdir);
  void sweepEngineWorkdirsOnce(log);

  let isKept = false;
  const onEvent = (event: EngineEvent): void => {
    const [file] = event.type === 'done' ? event.outputs : [];
    try {
      if (file) services.keepSearchResult(job.api.jobId, file);
      isKept ||= !!file;
    } catch (error) {
      log.warn(`could not keep the result of a search, which is not charged: ${error}`, { runId });
    }
    send(event);
  };

  const analyze = async (): Promise<RunEnding> => {
    try {
      const result = await runPass({ pass: 'all', jobPath, workdir, runId, onEvent, log });
      // After a cancel the page has not been given the result.
      if (result.sawDone && !runs.cancelled.has(runId)) return isKept ? 'done' : 'failed';
      if (!result.sawError && !runs.cancelled.has(runId)) reportSilentEnd(run, 'clips', result);
    } catch (error) {
      if (!runs.cancelled.has(runId)) reportFailedStart(run, error);
    }
    return 'failed';
  };

  return holdRun(services, { runId, api: job.api }, analyze, () => removeJobFiles(written));
}
