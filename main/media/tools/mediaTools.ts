import { type ChildProcess, spawn } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { resolve as absolute } from 'node:path';
import { StringDecoder } from 'node:string_decoder';
import { errorText } from '../../../shared/general/errorText.ts';
import { guardInputs } from '../../../shared/media/guardInputs.ts';
import { watchForStall } from '../../../shared/media/stallWatch.ts';
import { lowerPriority } from '../../engine/enginePool.ts';
import { boundStderr } from '../../engine/engineStderr.ts';
import { getLogger } from '../../logging/logger.ts';
import type { ToolNotes } from './toolNotes.ts';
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

/** It may have succeeded with more time. */
export class ToolTimeout extends ToolFailure {}

/** The failed tool's last error output, else the error's message. */
export function failureText(error: unknown, length: number): string {
  const said = error instanceof ToolFailure ? error.errors.trim() : '';
  return (said || errorText(error)).slice(-length);
}

/** The host's one way to ffmpeg and ffprobe. The file that ffprobe is asked about is its last argument. */
export interface MediaTools {
  run(tool: ToolName, args: readonly string[], options?: ToolOptions): Promise<ToolAnswer>;
}

const withInputFlag = (tool: ToolName, args: readonly string[]): readonly string[] =>
  tool === 'ffprobe' && !args.includes('-i') ? [...args.slice(0, -1), '-i', ...args.slice(-1)] : args;

export function createMediaTools(
  pathOf: (name: ToolName) => string,
  notes?: Pick<ToolNotes, 'started' | 'ended'>,
): MediaTools & { killAll(): void } {
  const log = getLogger('media');
  const children = new Set<ChildProcess>();

  const run = (tool: ToolName, args: readonly string[], options: ToolOptions): Promise<ToolAnswer> =>
    new Promise((resolve, reject) => {
      const { signal, onOutput, limitMs, lateSignal = 'SIGTERM' } = options;
      signal?.throwIfAborted();
      const guarded = guardInputs(withInputFlag(tool, args), absolute);
      const child = spawn(pathOf(tool), guarded, { stdio: ['ignore', 'pipe', 'pipe'], windowsHide: true });
      children.add(child);
      if (child.pid) notes?.started(child.pid, guarded);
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
      const stall = watchForStall({
        pid: child.pid,
        readText: (path) => readFileSync(path, 'utf8'),
        onStall() {
          reject(new ToolTimeout(`${tool} made no progress`, answer.errors));
          child.kill('SIGKILL');
        },
      });
      const ended = (): void => {
        children.delete(child);
        if (child.pid) notes?.ended(child.pid);
        stall.stop();
        signal?.removeEventListener('abort', onAbort);
        for (const timer of timers) clearTimeout(timer);
      };
      if (limitMs) {
        timers.push(
          setTimeout(() => {
            reject(new ToolTimeout(`${tool} took longer than ${limitMs} ms`, answer.errors));
            stop(lateSignal);
          }, limitMs),
        );
      }

      child.stdout.on('data', (chunk: Buffer) => {
        stall.alive();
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
    killAll() {
      for (const child of children) child.kill('SIGKILL');
    },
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
