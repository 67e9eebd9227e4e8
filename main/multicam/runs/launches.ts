/*
 * Turns the page's requests into engine passes in a rig's work folder; analyses and renders answer
 * a run id without waiting for the pass to end. Analyses and measurements claim the folder, so
 * that one at a time works there, while renders take no claim and are told apart by the file they
 * write. All of them first ask the saved plan for the camera order, and because that is a wait,
 * analyses and measurements then check that they haven't been stopped meanwhile.
 */
import { resolve } from 'node:path';
import { errorText } from '../../../shared/general/errorText.ts';
import { isStr } from '../../../shared/general/typeGuards.ts';
import { MULTICAM_ORDER_MOVED, MULTICAM_ORDER_UNKNOWN } from '../../../shared/multicam/messages.ts';
import { isOneFileRig, rigFiles, rigLeads } from '../../../shared/multicam/rig.ts';
import type { MulticamJob, Rig } from '../../../shared/records/multicam.ts';
import type { TrackedRun } from '../../engine/trackRun.ts';
import { getLogger } from '../../logging/logger.ts';
import { checkApi, checkWritten, type JobPolicy } from '../../policy/jobPolicy.ts';
import { handBackRefused, refuseJob } from '../../policy/refuseJob.ts';
import { forEngine, remapJob } from '../engineJob.ts';
import { type Masters, stampMaster } from '../master/masters.ts';
import type { SavedPlans } from '../plan/savedPlans.ts';
import { assertJobRig } from '../rigArguments.ts';
import { masterPathOf, type RigFolders } from '../rigFolders.ts';
import { runMulticamMeasure } from './measure.ts';
import { type PassServices, runMulticamPass } from './multicamPass.ts';
import type { MulticamRun, MulticamRuns } from './multicamRuns.ts';
import { partialOf } from './workdirFiles.ts';

type Send = MulticamRun['send'];

interface LaunchServices {
  engine: PassServices;
  policy: JobPolicy;
  folders: RigFolders;
  claims: MulticamRuns;
  plans: SavedPlans;
  masters: Masters;
  keepAwake: () => () => void;
  /** Wraps a run's sender with its timing record. */
  track(run: TrackedRun): Send;
}

/** Starts the engine's four passes for the page. */
export function createLaunches({
  engine,
  policy,
  folders,
  claims,
  plans,
  masters,
  keepAwake,
  track,
}: LaunchServices) {
  const { runs } = engine;
  const log = getLogger('engine');
  /** Which run writes a file. */
  const writers = new Map<string, string>();
  const nextRunId = (): string => `run-${runs.nextNumber()}`;

  // Only a measurement gives way; an analysis keeps its claim. The release comes at once, so the
  // caller can claim the folder without waiting for the engine to stop.
  function stopMeasurement(folder: string): void {
    const run = claims.get(folder);
    if (run?.isMeasurement && claims.release(run.runId)) runs.cancelRender(run.runId);
  }

  function refuse(job: unknown, send: Send, runId: string, refusal: string): string {
    handBackRefused(job, policy, engine.handBack);
    return refuseJob(send, runId, refusal);
  }

  async function analyze(asked: unknown, recut: boolean, toPage: Send): Promise<string> {
    const rig = assertJobRig(asked);
    const job = asked as MulticamJob;
    const refusal = checkApi(job.api, policy);
    if (refusal) return refuse(job, toPage, nextRunId(), refusal);
    const folder = folders.rigWorkdir(rig);
    stopMeasurement(folder);
    const running = claims.get(folder);
    if (running) {
      // Joins the live analysis: its events go to whichever page asked last, since the sender is
      // looked up anew for each event.
      running.send = toPage;
      // No engine will ever settle a second reservation for the same work.
      if (job.api.jobId !== running.jobId) {
        // The page would else keep it as open, and tell at its next start of a job that didn't finish.
        runs.awaitEnding(job.api.jobId)('cancelled');
        engine.handBack(job.api, 'cancelled');
      }
      return running.runId;
    }

    const runId = nextRunId();
    const claim: MulticamRun = { runId, send: toPage, jobId: job.api.jobId };
    // Nothing is awaited between the look at the claims and this line, so a second request for the
    // rig finds this run and joins it.
    claims.claim(folder, claim);
    let moved: MulticamJob;
    try {
      const order = await plans.engineOrderFor(rig);
      // The claim was released or replaced during the wait. No pass will start, so the cancel mark
      // and the job's reservation are cleared up here.
      if (claims.get(folder) !== claim) {
        runs.cancelled.delete(runId);
        engine.handBack(job.api, 'cancelled');
        return runId;
      }
      moved = remapJob(job, order ?? rigLeads(rig));
      if (!recut && !order) throw new Error(MULTICAM_ORDER_UNKNOWN);
      // A full analysis stops when the order is unknown or differs from the job's. A recut goes on
      // with the remapped job, or with the order as asked when the plan can't be read.
      if (!recut && moved !== job) throw new Error(MULTICAM_ORDER_MOVED);
    } catch (error) {
      claims.release(runId);
      // The page was reloaded meanwhile: it has joined this run and waits for its end.
      if (claim.send !== toPage) refuseJob(claim.send, runId, errorText(error));
      throw error;
    }

    const send = track({
      runId,
      mode: recut ? 'multicam-recut' : 'multicam',
      source: moved.inputs[0]!,
      send(event) {
        // The claim goes before the page hears of the end, so a page that starts again at once
        // doesn't join a finished run.
        if (event.type === 'done' || event.type === 'error') claims.release(runId);
        claim.send(event);
      },
    });
    const pass = recut ? 'recut' : 'all';
    const run = runMulticamPass(engine, { pass, job: forEngine(moved), folder, runId, send, log, keepAwake });
    // One that never began tells of no end: the next analysis of the rig would join it and wait for ever.
    void run.finally(() => claims.release(runId));
    return runId;
  }

  async function measure(rig: Rig): Promise<number | null> {
    if (isOneFileRig(rig)) return null;
    const folder = folders.rigWorkdir(rig);
    stopMeasurement(folder);
    // What still holds the folder now is an analysis, and a measurement doesn't disturb it.
    if (claims.get(folder)) return null;
    const runId = `measure-${runs.nextNumber()}`;
    claims.claim(folder, { runId, send: () => {}, isMeasurement: true });
    try {
      const order = await plans.engineOrderFor(rig);
      // The delete both asks whether the run was cancelled during the wait and removes the mark.
      if (runs.cancelled.delete(runId) || !order) return null;
      // The order holds lead paths, and each brings its camera's whole file list along: leads [a,
      // b, c] in the order [c, a, b] give cameras 2, 0 and 1 of the rig.
      const ordered = order.map((lead) => rig[rigLeads(rig).indexOf(lead)]!);
      return await runMulticamMeasure(engine, { rig: ordered, runId, folder, log });
    } finally {
      claims.release(runId);
    }
  }

  /** Stamps the master before the page hears that it is done: the page asks at once whether it is fresh. */
  async function stamping(send: Send, folder: string, job: MulticamJob): Promise<Send> {
    // Worked out before the pass starts, so the stamp speaks for the plan and job that the render
    // was given, not for later edits.
    const key = await masters.masterKeyFor(folder, job);
    if (!key) log.warn('the master will not be stamped: its key could not be worked out');
    return (event) => {
      try {
        if (key && event.type === 'done') stampMaster(folder, key);
      } catch (error) {
        log.warn('could not stamp the master', { error: errorText(error) });
      }
      send(event);
    };
  }

  async function render(asked: unknown, toPage: Send): Promise<string> {
    const rig = assertJobRig(asked);
    const { api, outputPath, inputs } = asked as MulticamJob;
    const runId = nextRunId();
    const folder = folders.rigWorkdir(rig);
    const tracked = track({ runId, mode: 'multicam-render', source: inputs[0]!, send: toPage });
    const output = isStr(outputPath) && outputPath ? resolve(outputPath) : null;
    // The part file is checked along with the output, as the render writes both. The rig's own
    // folder is allowed besides the policy's roots, because the master lives there.
    const refusal =
      checkApi(api, policy) ??
      (output
        ? checkWritten([output, partialOf(output)], rigFiles(rig), [...policy.outputRoots(), folder])
        : "that destination is outside the app's output locations");
    // Without an output there is always a refusal text, so the second test only narrows the type.
    if (refusal || !output) return refuse(asked, tracked, runId, refusal ?? '');

    const order = (await plans.engineOrderFor(rig)) ?? rigLeads(rig);
    const job = { ...remapJob(asked as MulticamJob, order), outputPath: output };
    // Only the rig's own master is stamped; an export elsewhere isn't. Both paths are resolved, so
    // they compare as plain text.
    const send = output === masterPathOf(folder) ? await stamping(tracked, folder, job) : tracked;
    // A page that was reloaded has lost sight of its render. Two would write one part file, and both could fail.
    const earlier = writers.get(output);
    if (earlier) runs.cancelRender(earlier);
    writers.set(output, runId);
    const pass = { pass: 'render', job: forEngine(job), folder, runId, send, log, keepAwake } as const;
    void runMulticamPass(engine, pass).finally(() => {
      // A cancelled render may settle after its successor has taken the entry. If run-1 ends while
      // run-2 is listed, the entry must stay, or a third render wouldn't know to cancel run-2.
      if (writers.get(output) === runId) writers.delete(output);
    });
    return runId;
  }

  return { analyze, measure, render, stopMeasuring: (rig: Rig) => stopMeasurement(folders.rigWorkdir(rig)) };
}
