import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { constants, setPriority } from 'node:os';
import { join } from 'node:path';
import { exportConcurrency, type MachineFacts, machineFacts, maxPerfMode, resourceEnvFor } from './budget.ts';
import { restyleCacheDir } from './workFolders.ts';

const MAX_STANDBYS = 2;

interface EngineCommand {
  cmd: string;
  args: string[];
  /** The engine folder: its working folder, with "bin", "fonts" and "sfx". */
  home: string;
}

interface EnginePoolSettings {
  resourcesPath: string;
  userData: string;
  env?: NodeJS.ProcessEnv;
  facts?: () => MachineFacts;
  command?: EngineCommand;
}

export interface EnginePool {
  readonly command: EngineCommand;
  /** A process for one pass: warm when it already waits for its request line. */
  acquireEngine(cold: { args: string[]; env: Record<string, string> }): {
    child: ChildProcess;
    warm: boolean;
  };
  prewarmEngine(): void;
  killStandbyEngine(): void;
}

/** The packaged executable, else the same program run by our own Node. */
function resolveEngine(resourcesPath: string, platform = process.platform): EngineCommand {
  const home = join(resourcesPath, 'engine');
  const packaged = join(home, 'lumvex-engine', platform === 'win32' ? 'lumvex-engine.exe' : 'lumvex-engine');
  if (existsSync(packaged)) return { cmd: packaged, args: [], home };
  const program = join(home, 'lumvex-engine', 'engine.mjs');
  // A missing program must surface as a failed start, not as an interpreter's complaint.
  return existsSync(program)
    ? { cmd: process.execPath, args: [program], home }
    : { cmd: packaged, args: [], home };
}

/** Below normal, so that the window stays responsive while engines and encoders work. */
export function lowerPriority<T extends ChildProcess>(child: T, env: NodeJS.ProcessEnv = process.env): T {
  if (child.pid === undefined || maxPerfMode(env)) return child;
  try {
    setPriority(child.pid, constants.priority.PRIORITY_BELOW_NORMAL);
  } catch {
    // The process may be gone already, or the system refuses.
  }
  return child;
}

export const engineArgs = (leading: string[], jobPath: string, pass: string): string[] => [
  ...leading,
  '--job',
  jobPath,
  '--pass',
  pass,
];

export const warmRequest = (jobPath: string, pass: string, workdir: string, sessionToken?: string): string =>
  `${JSON.stringify({ job: jobPath, pass, workdir, ...(sessionToken ? { sessionToken } : {}) })}\n`;

export function createEnginePool(settings: EnginePoolSettings): EnginePool {
  const env = settings.env ?? process.env;
  const facts = settings.facts ?? (() => machineFacts());
  const command = settings.command ?? resolveEngine(settings.resourcesPath);
  let standbys: ChildProcess[] = [];

  const engineSpawnEnv = (extra: Record<string, string>): NodeJS.ProcessEnv => ({
    ...env,
    // The launcher runs this Node, also where none is on the path.
    TESSARY_NODE: process.execPath,
    LUMVEX_ENGINE_HOME: command.home,
    LUMVEX_RESTYLE_CACHE: restyleCacheDir(settings.userData),
    ...resourceEnvFor(facts(), env),
    ...extra,
  });

  const start = (args: string[], extra: Record<string, string>): ChildProcess =>
    lowerPriority(
      spawn(command.cmd, args, {
        cwd: existsSync(command.home) ? command.home : undefined,
        env: engineSpawnEnv(extra),
        stdio: ['pipe', 'pipe', 'pipe'],
        windowsHide: true,
      }),
      env,
    );

  const isAlive = (child: ChildProcess): boolean =>
    child.pid !== undefined && child.exitCode === null && child.signalCode === null && !child.killed;

  const standbyTarget = (): number => Math.min(MAX_STANDBYS, exportConcurrency(facts()));

  const prewarmEngine = (): void => {
    if (env.LUMVEX_NO_WARM) return;
    standbys = standbys.filter(isAlive);
    for (let missing = standbyTarget() - standbys.length; missing > 0; missing--) {
      const child = start([...command.args, '--warm'], {});
      const drop = () => {
        standbys = standbys.filter((other) => other !== child);
      };
      child.once('exit', drop);
      child.once('error', drop);
      // An engine that dies before its request must not end the host with a broken pipe.
      child.stdin?.on('error', () => {});
      standbys.push(child);
    }
  };

  return {
    command,
    prewarmEngine,
    acquireEngine({ args, env: extra }) {
      // Afterwards: starting a process holds the host up for as long as the pass takes to begin.
      setImmediate(prewarmEngine);
      for (;;) {
        const child = standbys.shift();
        if (!child) break;
        if (isAlive(child)) return { child, warm: true };
        child.kill();
      }
      const child = start(args, extra);
      child.stdin?.on('error', () => {});
      return { child, warm: false };
    },
    killStandbyEngine() {
      const waiting = standbys;
      standbys = [];
      for (const child of waiting) child.kill();
    },
  };
}
