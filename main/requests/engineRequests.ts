/*
 * Turns a page's request for a render or a clips analysis into a tracked engine run. Each handler
 * opens the run first, so that even a refused job has an id and a sender, then lets the job policy
 * check the job. A refusal is told through that sender; otherwise the engine is started without
 * waiting for it. The answer carries only the run id in both cases.
 */
import { fieldsOf } from '../../shared/general/typeGuards.ts';
import type { ClipsAnalyzeJob, RenderJob } from '../../shared/records/renderJob.ts';
import type { Span } from '../../shared/records/time.ts';
import { startClipsAnalyze } from '../engine/clipsAnalysis.ts';
import { progressSender } from '../engine/progressSender.ts';
import { startRender } from '../engine/render.ts';
import { trackRun } from '../engine/trackRun.ts';
import { getLogger } from '../logging/logger.ts';
import { checkClipsJob, checkRenderJob } from '../policy/jobPolicy.ts';
import { handBackRefused, refuseJob } from '../policy/refuseJob.ts';
import type { Asker, RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

/**
 * Bad input counts as zero: a missing bound makes the difference NaN, which `|| 0` turns into 0,
 * and an end before its start is held at 0. So start 2 and end 5.5 give 3.5, while start 5 and end
 * 2 give 0.
 */
const lengthOf = (span: unknown): number => {
  const { start, end } = fieldsOf(span) as Partial<Span>;
  return Math.max(0, Number(end) - Number(start)) || 0;
};

/** The seconds of media that a job processes, or undefined when it takes the whole source. */
function processedSecOf(job: unknown): number | undefined {
  const { mode, segments, trim, region } = fieldsOf(job);
  if (mode === 'street') {
    return Array.isArray(segments)
      ? segments.reduce((sum: number, span) => sum + lengthOf(span), 0)
      : undefined;
  }
  // Outside street mode a job has one span at most. Without it the result is undefined, not 0,
  // which would mean that nothing is processed.
  const span = mode === 'clips' ? region : trim;
  return span ? lengthOf(span) : undefined;
}

export function engineRequests({
  app,
  engine,
  jobPolicy,
  media,
}: Pick<HostServices, 'app' | 'engine' | 'jobPolicy' | 'media'>) {
  /** A new run with its sender; the request answers its id whether the job is refused or started. */
  const openRun = (asker: Asker, job: unknown, mode: 'edit' | 'street' | 'clips') => {
    const runId = `run-${engine.runs.nextNumber()}`;
    const { input } = fieldsOf(job);
    // The job is still unchecked here, so an input that is not a string becomes an empty source.
    const source = typeof input === 'string' ? input : '';
    const send = trackRun(app, {
      runId,
      mode,
      send: progressSender(app, asker, true),
      source,
      media: { processedSec: processedSecOf(job) },
      stream: media.streams.known(source),
    });
    return { runId, send, log: getLogger('engine') };
  };

  const refuse = ({ send, runId }: ReturnType<typeof openRun>, job: unknown, refusal: string): string => {
    handBackRefused(job, jobPolicy, engine.handBack);
    return refuseJob(send, runId, refusal);
  };

  return {
    startRender(asker, job) {
      // An unknown mode is tracked as edit too, since the run is opened before the job is checked.
      const run = openRun(asker, job, fieldsOf(job).mode === 'street' ? 'street' : 'edit');
      const refusal = checkRenderJob(job, jobPolicy);
      if (refusal) return refuse(run, job, refusal);
      // Not awaited, so the page gets the id while the engine works. The cast relies on the check
      // above having found no refusal.
      void startRender(engine, { ...run, job: job as RenderJob });
      return run.runId;
    },
    clipsAnalyze(asker, job) {
      const run = openRun(asker, job, 'clips');
      const refusal = checkClipsJob(job, jobPolicy);
      if (refusal) return refuse(run, job, refusal);
      void startClipsAnalyze(engine, { ...run, job: job as ClipsAnalyzeJob });
      return run.runId;
    },
  } satisfies Partial<RequestHandlers>;
}
