import { type ChildProcess, type SpawnOptions, spawn } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const isOnPath = (program: string): boolean =>
  (process.env.PATH ?? '').split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, program), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });

let launcher: readonly string[] | undefined;

/** On Linux the kernel ends the child with us, however we end: an encoder would else go on for minutes on its own. */
const boundLauncher = (): readonly string[] => {
  launcher ??=
    process.platform === 'linux' && isOnPath('setpriv') ? ['setpriv', '--pdeathsig', 'KILL', '--'] : [];
  return launcher;
};

/** `spawn` for the engine's own programs: the child never outlives the engine. */
export function spawnBound(program: string, args: readonly string[], options: SpawnOptions): ChildProcess {
  const [first, ...rest] = [...boundLauncher(), program, ...args];
  return spawn(first ?? program, rest, options);
}
