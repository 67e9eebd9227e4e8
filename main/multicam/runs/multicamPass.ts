/*
 * Carries one engine pass from job files to cleanup. `work` writes the files, works out the stall
 * limit, runs the engine and turns its result into an ending; `didNotStart` covers whatever `work`
 * throws, and `tidyUp` undoes what was taken. These closures share `letSleep`, `written` and
 * `abandoned`, which `work` fills in and `tidyUp` reads.
 */
import { errorText } from '../../../shared/general/errorText.ts';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import type { MulticamJob } from '../../../shared/records/multicam.ts';
import type { RunEnding } from '../../../shared/records/runEnding.ts';
import { crashMessage, friendlyEngineError, stderrTail } from '../../engine/engineStderr.ts';
import { type HoldServices, holdRun } from '../../engine/holdRun.ts';
import { type FileStamp, removeJobFiles } from '../../engine/jobFiles.ts';
import type { RunReport } from '../../engine/runFailures.ts';
import type { RunPass } from '../../engine/runPass.ts';
import { holdMulticamWorkdir, isMulticamWorkdirHeld } from '../../media/sweeps/workdirHolds.ts';
import { type MulticamPass, multicamStallMs, stallMessage } from './stall.ts';
import { removeRenderScratch, shotsOf, writeMulticamJobFiles } from './workdirFiles.ts';

export interface PassServices extends HoldServices {
  runPass: RunPass;
}

interface MulticamPassRun extends RunReport {
  pass: MulticamPass;
  job: MulticamJob;
  folder: string;
  keepAwake?: () => () => void;
}

/** Holds events back until the request's answer, the run's id, is on its way to the page. */
function afterTheRunIdIsOut(send: RunReport['send']): RunReport['send'] {
  let held: EngineEvent[] | null = [];
  setImmediate(() => {
    const events = held ?? [];
    // Events that came earlier go out in their order of arrival; from here on each one passes
    // straight through.
    held = null;
    for (const event of events) send(event);
  });
  return (event) => (held ? void held.push(event) : send(event));
}

/** Runs a pass in a rig's work folder, and sees to it that it ends with one "done" or "error" unless it is cancelled. */
export function runMulticamPass(services: PassServices, run: MulticamPassRun): Promise<void> {
  const { runs, runPass } = services;
  const { pass, job, folder, runId, log, keepAwake } = run;
  const send = afterTheRunIdIsOut(run.send);
  const unhold = holdMulticamWorkdir(folder);
  let letSleep: (() => void) | undefined;
  let written: FileStamp[] = [];
  let abandoned = false;

  // The log gets `logged` and the details, the page only the message with its code, as in "...
  // (LMX-MC-6103)". A render's errors carry the stage "render" whatever stage the caller names.
  const fail = (stage: string, code: string, message: string, detail: object, logged = message): void => {
    log.error(`[${code}] ${logged}`, { runId, pass, ...detail });
    send({ type: 'error', runId, stage: pass === 'render' ? pass : stage, message: `${message} (${code})` });
  };

  async function work(): Promise<RunEnding> {
    const files = writeMulticamJobFiles(job, folder);
    written = files.written;
    try {
      letSleep = keepAwake?.();
    } catch (error) {
      log.warn(`could not keep the Mac awake: ${errorText(error)}`, { runId });
    }
    const stallMs = multicamStallMs(pass, pass === 'render' ? await shotsOf(job, folder) : []);
    // Reading the plan for a render's shots can take seconds, so a cancel may have come in before
    // the engine starts.
    if (runs.cancelled.has(runId)) return 'cancelled';
    // The token is handed over separately because the job file is written with an empty one.
    const result = await runPass({
      ...{ pass, jobPath: files.jobPath, workdir: folder, runId, log, stallMs },
      onEvent: send,
      sessionToken: job.api.sessionToken,
    });
    abandoned = result.abandoned;
    // A "done" outweighs a later bad exit or stall. After an error event, or a cancel, nothing
    // more is sent, or the page would get a second ending.
    if (result.sawDone) return 'done';
    if (result.sawError || runs.cancelled.has(runId)) return 'failed';
    const { code, signal } = result;
    const stderr = stderrTail(result.stderr);
    if (result.stalled) fail('multicam', 'LMX-MC-6103', stallMessage(pass, stallMs), { stallMs, stderr });
    else
      fail('multicam', 'LMX-ENGINE-3002', crashMessage(code, signal, result.stderr), {
        code,
        signal,
        stderr,
      });
    // The engine ended without a word of its own, so `fail` has just sent the error in its place.
    return 'lost';
  }

  const didNotStart = (error: unknown): RunEnding => {
    const text = errorText(error);
    if (!runs.cancelled.has(runId))
      fail(
        'spawn',
        'LMX-ENGINE-3001',
        friendlyEngineError(text) + text,
        {},
        `multicam pass did not start: ${text}`,
      );
    return 'failed';
  };

  const tidyUp = (ending: RunEnding): void => {
    letSleep?.();
    // Must come before the check below: with this run's own hold released, a folder that still
    // counts as held is in use by another run, whose scratch files must stay.
    unhold();
    // An engine that wouldn't die may still be using its files; the sweep takes them later.
    if (abandoned) return;
    removeJobFiles(written);
    if (pass === 'render' && ending !== 'done' && !isMulticamWorkdirHeld(folder))
      removeRenderScratch(job.outputPath, folder, runId);
  };

  return holdRun(services, { runId, api: job.api }, () => work().catch(didNotStart), tidyUp);
}
