import { spawn } from 'node:child_process';
import { StringDecoder } from 'node:string_decoder';
import { errorText } from '../../../shared/general/errorText.ts';
import { lowerPriority } from '../../engine/enginePool.ts';
import { boundStderr } from '../../engine/engineStderr.ts';
import { getLogger } from '../../logging/logger.ts';
import type { ToolName } from './toolPaths.ts';

const KILL_GRACE_MS = 1_000;

export interface ToolOptions {
  /** Stops the tool. The run then fails with the signal's reason, once the tool has ended. */
  signal?: AbortSignal;
  /** Takes the output as it comes; without it the whole text is answered. */
  onOutput?: (chunk: Buffer) => void;
  /** The run fails after so long, without waiting for the tool's end. */
  limitMs?: number;
  /** The signal sent on a time-out; a tool that ignores it is killed. */
  lateSignal?: NodeJS.Signals;
}

export interface ToolAnswer {
  output: string;
  /** The end of the tool's standard error. */
  errors: string;
}

/** A tool that couldn't start, ended with a complaint or took too long. */
export class ToolFailure extends Error {
  override readonly name = 'ToolFailure';
  readonly errors: string;

  constructor(message: string, errors: string, options?: ErrorOptions) {
    super(message, options);
    this.errors = errors;
  }
}

/** The failed tool's last error output, else the error's message. */
export function failureText(error: unknown, length: number): string {
  const said = error instanceof ToolFailure ? error.errors.trim() : '';
  return (said || errorText(error)).slice(-length);
}

/** The host's one way to ffmpeg and ffprobe. */
export interface MediaTools {
  run(tool: ToolName, args: readonly string[], options?: ToolOptions): Promise<ToolAnswer>;
}

export function createMediaTools(pathOf: (name: ToolName) => string): MediaTools {
  const log = getLogger('media');

  const run = (tool: ToolName, args: readonly string[], options: ToolOptions): Promise<ToolAnswer> =>
    new Promise((resolve, reject) => {
      const { signal, onOutput, limitMs, lateSignal = 'SIGTERM' } = options;
      signal?.throwIfAborted();
      const child = spawn(pathOf(tool), args, { stdio: ['ignore', 'pipe', 'pipe'], windowsHide: true });
      // A person waits for a probe's answer; what ffmpeg makes must leave the window responsive.
      if (tool === 'ffmpeg') lowerPriority(child);

      const decoder = new StringDecoder('utf8');
      const answer: ToolAnswer = { output: '', errors: '' };
      const timers: NodeJS.Timeout[] = [];
      const stop = (gently: NodeJS.Signals): void => {
        child.kill(gently);
        timers.push(setTimeout(() => child.kill('SIGKILL'), KILL_GRACE_MS));
      };
      const onAbort = (): void => stop('SIGTERM');
      signal?.addEventListener('abort', onAbort, { once: true });
      const ended = (): void => {
        signal?.removeEventListener('abort', onAbort);
        for (const timer of timers) clearTimeout(timer);
      };
      if (limitMs) {
        timers.push(
          setTimeout(() => {
            reject(new ToolFailure(`${tool} took longer than ${limitMs} ms`, answer.errors));
            stop(lateSignal);
          }, limitMs),
        );
      }

      child.stdout.on('data', (chunk: Buffer) => {
        if (onOutput) onOutput(chunk);
        else answer.output += decoder.write(chunk);
      });
      child.stderr.setEncoding('utf8').on('data', (text: string) => {
        answer.errors = boundStderr(answer.errors, text);
      });
      child.on('error', (cause) => {
        ended();
        reject(signal?.aborted ? signal.reason : new ToolFailure(cause.message, answer.errors, { cause }));
      });
      child.on('close', (code, killedBy) => {
        ended();
        if (signal?.aborted) reject(signal.reason);
        else if (code === 0) resolve(answer);
        else reject(new ToolFailure(`${tool} exited ${code ?? killedBy}`, answer.errors));
      });
    });

  return {
    async run(tool, args, options = {}) {
      const startedAt = performance.now();
      let outcome = 'failed';
      try {
        const answer = await run(tool, args, options);
        outcome = 'done';
        return answer;
      } finally {
        log.debug(`${tool} ${outcome} after ${Math.round(performance.now() - startedAt)} ms`, { args });
      }
    },
  };
}
