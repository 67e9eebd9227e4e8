import { clamp } from '../../shared/general/clamp.ts';
import type { PassReporter, PassResult } from './pass.ts';
import type { PassTimer } from './passTimer.ts';

interface LineWriter extends PassReporter {
  /** A heartbeat line, so that the host's watchdog doesn't take the pass for stalled. */
  alive(): void;
  done(result: PassResult, timer: PassTimer): void;
  error(stage: string, message: string): void;
}

/** Writes the pass's events as one JSON object a line. Nothing is written after "done" or "error". */
export function createLineWriter(write: (line: string) => void, timer: PassTimer): LineWriter {
  let ended = false;
  const line = (record: Record<string, unknown>): void => {
    if (!ended) write(`${JSON.stringify(record)}\n`);
  };
  return {
    stage(stage, pct, message) {
      timer.enter(stage);
      line({ type: 'stage', stage, pct: clamp(pct, 0, 1), message, t: timer.now() });
    },
    words: (words) => line({ type: 'words', words }),
    partial: (highlights) => line({ type: 'partial', highlights }),
    alive: () => line({ type: 'alive' }),
    done({ outputs }) {
      line({ type: 'done', outputs, timing: timer.timing() });
      ended = true;
    },
    error(stage, message) {
      line({ type: 'error', stage, message, t: timer.now() });
      ended = true;
    },
  };
}
