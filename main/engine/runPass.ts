/*
 * Runs one pass of an engine process and turns what it prints into events and a single result. The
 * child comes from the pool; its stdout is decoded, cut into lines, parsed and handed to the
 * caller, while its stderr is logged and kept in bounded form. One phase and one timer serve the
 * silence watchdog, the wait after an error, the cancel grace and the wait after a kill, so
 * starting one wait replaces the one before. The promise settles once, on the first of close,
 * process error or a kill without effect, and whatever comes later finds the phase 'ended'.
 */
import { StringDecoder } from 'node:string_decoder';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import type { Logger } from '../logging/logger.ts';
import { engineErrorCode } from './engineErrorCode.ts';
import { createLineSplitter, isAliveLine, parseLine } from './engineLines.ts';
import { type EnginePool, engineArgs, warmRequest } from './enginePool.ts';
import { boundStderr, isTelemetryNoise } from './engineStderr.ts';
import { killTree } from './killTree.ts';
import type { Runs } from './runs.ts';

/**
 * Counts from the first error event and only for passes with a stallMs. Output after the error
 * doesn't prolong it, since the watchdog is re-armed only in the phase 'running'.
 */
const MULTICAM_POST_ERROR_MS = 180_000;
const KILL_GRACE_MS = 30_000;
const MULTICAM_CANCEL_GRACE_MS = 5_000;
/** Longer than the engine takes to stop by itself. */
const CANCEL_GRACE_MS = 10_000;

export interface PassRequest {
  pass: string;
  jobPath: string;
  workdir: string;
  runId: string;
  onEvent: (event: EngineEvent) => void;
  log: Logger;
  /** The longest silence of the engine before the pass counts as stalled; none: no watchdog. */
  stallMs?: number;
  /** Handed to the engine outside the job file. */
  sessionToken?: string;
  /** Only chooses error codes. */
  mode?: string;
  /** Aborted when the pass is no longer needed though its run goes on: it ends at once and tells nobody. */
  unneeded?: AbortSignal;
}

/**
 * An abandoned pass has neither code nor signal, because its process never reported a close.
 */
export interface PassResult {
  code: number | null;
  signal: string | null;
  sawDone: boolean;
  sawError: boolean;
  stalled: boolean;
  /** The engine was killed but did not end in time: it may still be reading its job files. */
  abandoned: boolean;
  stderr: string;
}

export type RunPass = (request: PassRequest) => Promise<PassResult>;

const seconds = (ms: number): number => Math.round(ms / 1000);

/** Runs one engine pass from start to end. Rejects only when the engine can't be started. */
export const createPassRunner =
  ({ pool, runs }: { pool: EnginePool; runs: Runs }): RunPass =>
  (request) =>
    new Promise((resolve, reject) => {
      const { pass, jobPath, workdir, runId, onEvent, log, stallMs, sessionToken, mode, unneeded } = request;
      const args = [...engineArgs(pool.command.args, jobPath, pass), '--workdir', workdir];
      const { child, warm } = pool.acquireEngine({
        args,
        env: sessionToken ? { LUMVEX_SESSION_TOKEN: sessionToken } : {},
      });
      if (warm) log.info('engine pass start (warm)', { runId, pass, job: jobPath });
      else
        log.info('engine pass start (cold)', {
          runId,
          pass,
          cmd: pool.command.cmd,
          args,
          cwd: pool.command.home,
        });
      // From here cancelRender can find the child and signal it.
      runs.running.set(runId, child);

      const result: PassResult = {
        code: null,
        signal: null,
        sawDone: false,
        sawError: false,
        stalled: false,
        abandoned: false,
        stderr: '',
      };
      // 'running' is never entered again once left. 'cancelling' and 'stalled' lead only to
      // 'ended'.
      let phase: 'running' | 'after-error' | 'cancelling' | 'stalled' | 'ended' = 'running';
      let timer: NodeJS.Timeout | undefined;

      const wait = (ms: number, then: () => void): void => {
        clearTimeout(timer);
        timer = setTimeout(then, ms);
      };

      const forget = (): void => {
        phase = 'ended';
        clearTimeout(timer);
        runs.cancelHooks.delete(runId);
        // cancelRender may have removed the entry already, and a child that another pass has
        // registered under the same run must stay.
        if (runs.running.get(runId) === child) runs.running.delete(runId);
      };

      // The first caller wins: a close that arrives after the pass was abandoned changes nothing.
      // Listeners hear of a failed pass before the code awaiting the result goes on.
      const end = (patch: Partial<PassResult>): void => {
        if (phase === 'ended') return;
        forget();
        if (result.sawError) runs.errorPassClosed(runId);
        resolve({ ...result, ...patch });
      };

      // A close within the 30 s ends the pass with its code and signal; only without one is it
      // abandoned.
      const killThenEnd = (name: string): void => {
        killTree(child, 'SIGKILL');
        wait(KILL_GRACE_MS, () => {
          log.error(`${name} has still not exited; ending the run without it`, { runId, pass });
          end({ abandoned: true });
        });
      };

      const stall = (reason: string): void => {
        phase = 'stalled';
        result.stalled = true;
        log.error(`[LMX-MC-6103] ${reason}; stopping it`, { runId, pass });
        killThenEnd('[LMX-MC-6103] the stopped engine');
      };

      // Runs at the start and on each stdout chunk; stderr doesn't count as a sign of life. With a
      // stallMs of 60 000, a chunk at 50 s moves the deadline to 110 s.
      const watchSilence = (): void => {
        if (stallMs && phase === 'running') {
          wait(stallMs, () => stall(`no engine output for ${seconds(stallMs)} s`));
        }
      };

      // cancelRender signals the child before it calls this, so the hook only sets the deadlines.
      // At worst the pass ends after 5 + 30 s with a stallMs, and after 10 + 30 s without.
      runs.cancelHooks.set(runId, () => {
        if (phase === 'ended' || phase === 'cancelling' || phase === 'stalled') return;
        phase = 'cancelling';
        const graceMs = stallMs ? MULTICAM_CANCEL_GRACE_MS : CANCEL_GRACE_MS;
        wait(graceMs, () => {
          log.warn(`the cancelled engine did not exit on SIGTERM within ${seconds(graceMs)} s; killing it`, {
            runId,
            pass,
          });
          // While it reads from a silent drive not even that may end it, and its tokens would stay reserved.
          killThenEnd('the cancelled engine');
        });
      });
      unneeded?.addEventListener('abort', () => {
        if (phase !== 'running') return;
        // Keeps a later cancel from starting a new grace period, and lets a failing kill end the
        // pass as abandoned instead of rejecting.
        phase = 'cancelling';
        killThenEnd('the engine that is no longer needed');
      });
      watchSilence();

      const onLine = (line: string): void => {
        const event = parseLine(line, runId);
        if (!event) {
          if (line.trim() !== '' && !isAliveLine(line)) log.debug(`[engine] ${line.trim()}`);
          return;
        }
        // Noted before cancelled runs are filtered out below, so the result tells of events that
        // the caller never got.
        if (event.type === 'done') result.sawDone = true;
        if (event.type === 'error') {
          result.sawError = true;
          if (stallMs && phase === 'running') {
            phase = 'after-error';
            const grace = seconds(MULTICAM_POST_ERROR_MS);
            wait(MULTICAM_POST_ERROR_MS, () =>
              stall(`the engine reported an error and was still running ${grace} s later`),
            );
          }
        }
        // Events of a cancelled run are dropped: the page no longer expects them.
        if (runs.cancelled.has(runId) || unneeded?.aborted) return;
        if (event.type !== 'error') {
          onEvent(event);
          return;
        }
        const code = engineErrorCode(event.stage, event.message, mode);
        log.error(`[${code}] ${event.message}`, { runId, stage: event.stage });
        onEvent({ ...event, message: `${event.message} (${code})` });
      };

      // Holds back the bytes of a character that is cut by a chunk's end: after C3 it gives
      // nothing until A9 completes the "é".
      const output = new StringDecoder('utf8');
      const splitLines = createLineSplitter(onLine);
      child.stdout?.on('data', (chunk: Buffer) => {
        watchSilence();
        splitLines(output.write(chunk));
      });

      const errors = new StringDecoder('utf8');
      child.stderr?.on('data', (chunk: Buffer) => {
        const text = errors.write(chunk);
        result.stderr = boundStderr(result.stderr, text);
        // Split by chunk, not by whole lines: a line that arrives in two chunks is logged as two.
        for (const piece of text.split('\n')) {
          if (piece.trim() !== '' && !isTelemetryNoise(piece)) log.warn(`[engine:stderr] ${piece.trim()}`);
        }
      });

      // 'close' comes after the output streams have ended, 'exit' possibly before, when the last
      // lines could still be on their way.
      child.on('close', (code, signal) => end({ code, signal }));
      child.on('error', (error) => {
        if (phase === 'ended') return;
        // Once the engine is being stopped, an error means that the kill failed, not the start.
        if (phase === 'stalled' || phase === 'cancelling') {
          log.error(`could not stop the engine: ${error.message}`);
          end({ abandoned: true });
          return;
        }
        forget();
        reject(error);
      });

      // A cold engine has got the same job, pass and workdir as arguments.
      if (warm) child.stdin?.write(warmRequest(jobPath, pass, workdir, sessionToken));
    });
