import { type ChildProcess, spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

const ROOT = fileURLToPath(new URL('../..', import.meta.url));

/** Inside the project, where its packages are found. One for each test process: tests run side by side. */
const FOLDER = `${ROOT}build/tests/engine-${process.pid}`;

let built: Promise<unknown> | undefined;

/** The engine as its own program, built from the present source in a few milliseconds. */
export async function engineProgram(): Promise<string> {
  built ??= build({
    entryPoints: [`${ROOT}engine/engine.ts`],
    entryNames: '[name]',
    outExtension: { '.js': '.mjs' },
    outdir: FOLDER,
    bundle: true,
    platform: 'node',
    target: 'node20',
    format: 'esm',
    packages: 'external',
    logLevel: 'warning',
  });
  await built;
  return `${FOLDER}/engine.mjs`;
}

interface EngineLine {
  type: string;
  // biome-ignore lint/suspicious/noExplicitAny: tests read whatever came back
  [field: string]: any;
}

interface EngineRun {
  child: ChildProcess;
  /** Every line so far but heartbeats. */
  lines: EngineLine[];
  stderr: () => string;
  ended: Promise<{ code: number | null; signal: string | null }>;
}

/** Starts the engine with these arguments, as the host does: all three streams are pipes. */
export async function startEngine(args: readonly string[], env: NodeJS.ProcessEnv = {}): Promise<EngineRun> {
  const child = spawn(process.execPath, [await engineProgram(), ...args], {
    env: { ...process.env, LUMVEX_THREADS: '2', ...env },
  });
  const lines: EngineLine[] = [];
  let stderr = '';
  child.stderr.on('data', (chunk) => {
    stderr += chunk;
  });
  createInterface({ input: child.stdout }).on('line', (text) => {
    const line = JSON.parse(text) as EngineLine;
    if (line.type !== 'alive') lines.push(line);
  });
  const ended = new Promise<{ code: number | null; signal: string | null }>((resolve) => {
    child.on('close', (code, signal) => resolve({ code, signal }));
  });
  return { child, lines, stderr: () => stderr, ended };
}
