import type { TranscriptWord } from '../../shared/records/words.ts';
import type { PassTimer } from './passTimer.ts';

/** What a pass tells while it works; each call becomes one line on standard output. */
export interface PassReporter {
  /** `pct` is the fraction of the whole run that is done, 0 to 1. */
  stage(stage: string, pct: number, message: string): void;
  /** The transcript so far. */
  words(words: readonly TranscriptWord[]): void;
  /** The highlights found so far. */
  partial(highlights: readonly unknown[]): void;
}

/** How much of the machine this engine may use while others work beside it. */
export interface ThreadBudget {
  /** LUMVEX_THREADS; all cores when the host sets none. */
  threads: number;
  /** LUMVEX_SW_ENCODERS: video encoders of several threads each. */
  encoders: number;
}

export interface PassContext {
  /** The job file as read, with the words of its `wordsPath` back in `words`; each pass parses its own record. */
  job: Record<string, unknown>;
  /** Exists, and belongs to this run. */
  workFolder: string;
  /** Holds "bin", "fonts" and "sfx". */
  engineHome: string;
  /** For what is worth keeping between runs; the host keeps it small. Null: nothing is kept. */
  cacheFolder: string | null;
  /** Aborted when the run is cancelled: stop every child, remove what was written outside the work folder, reject. */
  signal: AbortSignal;
  emit: PassReporter;
  budget: ThreadBudget;
  timer: PassTimer;
  /** One line of free text on standard error. */
  log(line: string): void;
}

export interface PassResult {
  /** Absolute paths of what the pass made. */
  outputs: string[];
}

export type Pass = (context: PassContext) => Promise<PassResult>;

/** A failure that is told to the user: the stage it happened in and a sentence. */
export class PassError extends Error {
  override name = 'PassError';
  constructor(
    readonly stage: string,
    message: string,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }
}
