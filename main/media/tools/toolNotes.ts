import { writeFileSync } from 'node:fs';
import { basename, isAbsolute } from 'node:path';
import { commandLine } from '../../../desktop/system/commandLine.ts';
import { isNum, isStr } from '../../../shared/general/typeGuards.ts';
import { readJson } from '../../paths/readJson.ts';

/** The id of a running tool and the name of the file that it writes. */
type Note = [pid: number, output: string];

export interface ToolNotes {
  started(pid: number, args: readonly string[]): void;
  ended(pid: number): void;
  /** Ends what a host that was killed has left running. Call it only as the first instance. */
  endLeftOver(): void;
}

const isNote = (value: unknown): value is Note =>
  Array.isArray(value) && isNum(value[0]) && value[0] > 1 && isStr(value[1]) && value[1] !== '';

/**
 * Writes down which tools are at work on a file. One that outlives its host would go on writing a preview that the next
 * start has made anew, and leave a mixture of both.
 */
export function createToolNotes(file: string): ToolNotes {
  const stored = readJson(file);
  const leftOver = Array.isArray(stored) ? stored.filter(isNote) : [];
  const running = new Map<number, string>();
  const save = (): void => {
    try {
      writeFileSync(file, JSON.stringify([...running]));
    } catch {
      // A full disk: the tools themselves will tell.
    }
  };
  return {
    started(pid, args) {
      const output = args.at(-1) ?? '';
      if (!isAbsolute(output)) return;
      running.set(pid, basename(output));
      save();
    },
    ended(pid) {
      if (running.delete(pid)) save();
    },
    endLeftOver() {
      for (const [pid, output] of leftOver.splice(0)) {
        // The system gives the numbers of ended processes to others.
        if (!commandLine(pid).trimEnd().endsWith(output)) continue;
        try {
          process.kill(pid, 'SIGKILL');
        } catch {
          // It ended by itself meanwhile.
        }
      }
    },
  };
}
