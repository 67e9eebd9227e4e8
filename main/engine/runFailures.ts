import { errorText } from '../../shared/general/errorText.ts';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import type { Logger } from '../logging/logger.ts';
import { engineErrorCode } from './engineErrorCode.ts';
import { friendlyEngineError, stderrTail } from './engineStderr.ts';
import type { PassResult } from './runPass.ts';

/** Where a run's events and log lines go. */
export interface RunReport {
  runId: string;
  send: (event: EngineEvent) => void;
  log: Logger;
  /** Only chooses error codes. */
  mode?: string;
}

/** Sends one coded failure of a run and logs it. */
export function reportFailure(
  { runId, send, log, mode }: RunReport,
  stage: string,
  raw: string,
  { logPrefix = '', ...detail }: { logPrefix?: string; exitCode?: number | null },
): void {
  const message = friendlyEngineError(raw) + raw;
  const code = engineErrorCode(stage, message, mode);
  log.error(`[${code}] ${logPrefix}${message}`, { runId, ...detail });
  send({ type: 'error', runId, stage, message: `${message} (${code})` });
}

export const reportFailedStart = (run: RunReport, error: unknown): void =>
  reportFailure(run, 'spawn', errorText(error), { logPrefix: 'engine spawn failed: ' });

/** Reports a pass that exited without "done" or "error", using its last error output or its exit status. */
export function reportSilentEnd(run: RunReport, stage: string, { stderr, signal, code }: PassResult): void {
  const ended = signal ? `engine exited with signal ${signal}` : `engine exited with code ${code}`;
  reportFailure(run, stage, stderrTail(stderr) || ended, { exitCode: code });
}
