/*
 * Stands between a run and its event sender, passes events on and gathers timing from them on the
 * way. Stage events leave their first time, done events leave the engine's figures, and the event
 * that ends the run turns all of it into one log line and one file. After that the record is
 * closed: events still go through, but later ones and later context change nothing. Trouble with
 * timing ends up as a warning in the log and does not reach the run.
 */
import { errorText } from '../../shared/general/errorText.ts';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import type { Logger } from '../logging/logger.ts';
import {
  type EngineTiming,
  formatJobTimingLine,
  type TimingContext,
  type TimingMode,
  type TimingRecord,
  writeJobTiming,
} from './timingRecord.ts';

export interface TrackedSender {
  (event: EngineEvent): void;
  /** Adds facts for as long as the record is open. */
  setContext(patch: TimingContext): void;
}

interface TimingOptions {
  runId: string;
  mode: TimingMode;
  folder: string;
  send: (event: EngineEvent) => void;
  log: Logger;
  context?: TimingContext;
  now?: () => number;
}

/** Wraps a run's sender: events always go out first; the end of the run writes its timing record. */
export function trackJobTiming(options: TimingOptions): TrackedSender {
  const { runId, mode, folder, send, log, now = Date.now } = options;
  const startedMs = now();
  const stagesSeen: TimingRecord['stagesSeen'] = [];
  const engine: EngineTiming[] = [];
  // A copy, so the caller's object can change later without changing the record.
  let context: TimingContext = { ...options.context };
  let open = true;

  const record = (event: EngineEvent): void => {
    // A stage sends many events as it advances, and only its first one counts. The event's own
    // time in seconds is preferred over the time elapsed here.
    if (event.type === 'stage' && !stagesSeen.some(({ stage }) => stage === event.stage)) {
      stagesSeen.push({ stage: event.stage, t: event.t ?? (now() - startedMs) / 1000 });
    }
    if (event.type !== 'done' && event.type !== 'error') return;
    if (event.type === 'done' && event.timing) {
      engine.push(event.timing as unknown as EngineTiming);
      // The first of a render's two passes ends nothing.
      if (event.timing.pass === 'analyze') return;
    }
    // Closed before the record is built, so if formatting throws, a later event can't start a
    // second record.
    open = false;
    const timing: TimingRecord = {
      runId,
      mode,
      startedAt: new Date(startedMs).toISOString(),
      wallMs: now() - startedMs,
      outcome: event.type,
      stagesSeen,
      ...(engine.length > 0 ? { engine: [...engine] } : {}),
      ...(Object.keys(context).length > 0 ? { context: { ...context } } : {}),
      ...(event.type === 'error' ? { error: event.message } : {}),
    };
    // The line is logged before the write starts and doesn't depend on it, so a full disk costs
    // only the file.
    log.info(formatJobTimingLine(timing));
    writeJobTiming(folder, timing).catch((error) =>
      log.warn('job timing not written', { error: errorText(error) }),
    );
  };

  const tracked = (event: EngineEvent): void => {
    // Outside the `try`: an error thrown by the sender goes to the caller as it would without the
    // tracking.
    send(event);
    if (!open) return;
    try {
      record(event);
    } catch (error) {
      log.warn('job timing not recorded', { error: errorText(error) });
    }
  };
  return Object.assign(tracked, {
    setContext(patch: TimingContext) {
      // The merge is shallow: a patch with `media` replaces the earlier `media` as a whole and
      // leaves `device` alone.
      if (open) context = { ...context, ...patch };
    },
  });
}
