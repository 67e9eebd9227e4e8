import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { API_ORIGIN_VARIABLE } from '../backend/backendOrigin.ts';

export const PAGE_URL_VARIABLE = 'LUMVEX_PAGE_URL';

type Env = Record<string, string | undefined>;

interface BuildFacts {
  isPackaged: boolean;
  resourcesPath: string;
  workingFolder: string;
}

/**
 * An installed build takes its backend from its own environment file alone, and never a development page: what
 * another program put into the launching environment must not lead credentials elsewhere.
 */
export function sealPackagedEnv(
  moment: 'before-env-file' | 'after-env-file',
  isPackaged: boolean,
  env: Env = process.env,
): void {
  if (!isPackaged) return;
  delete env[moment === 'before-env-file' ? API_ORIGIN_VARIABLE : PAGE_URL_VARIABLE];
}

const NODE_FILE_THREADS = 4;

/** How many files this process can read at once. Its children get Node's usual number. */
export function takeFileThreads(env: Env = process.env): number {
  const threads = Number(env.UV_THREADPOOL_SIZE) || NODE_FILE_THREADS;
  delete env.UV_THREADPOOL_SIZE;
  return threads;
}

const ASSIGNMENT = /^\s*([A-Za-z_]\w*)\s*=\s*(.*)$/;

const unquoted = (value: string): string => {
  const quote = value[0];
  return (quote === '"' || quote === "'") && value.endsWith(quote) ? value.slice(1, -1) : value;
};

interface EnvFile {
  values: [name: string, value: string][];
  /** Numbers of the lines that couldn't be parsed. Their text may hold a secret and is never logged. */
  brokenLines: number[];
}

export function parseEnvFile(text: string): EnvFile {
  const file: EnvFile = { values: [], brokenLines: [] };
  for (const [index, raw] of text.split('\n').entries()) {
    const line = raw.replace(/\r$/, '');
    if (/^\s*(#|$)/.test(line)) continue;
    const [, name, value] = ASSIGNMENT.exec(line) ?? [];
    if (name !== undefined && value !== undefined) file.values.push([name, unquoted(value.trim())]);
    else file.brokenLines.push(index + 1);
  }
  return file;
}

/** Fills in variables that nothing has set yet; answers a sentence for each line that was skipped. */
export function loadDevEnv(
  { isPackaged, resourcesPath, workingFolder }: BuildFacts,
  env: Env = process.env,
): string[] {
  const files = isPackaged
    ? [join(resourcesPath, 'demo.env')]
    : ['.env', '.env.local'].map((name) => join(workingFolder, name));
  return files.flatMap((path) => {
    let text: string;
    try {
      text = readFileSync(path, 'utf8');
    } catch {
      return [];
    }
    const { values, brokenLines } = parseEnvFile(text);
    for (const [name, value] of values) env[name] ??= value;
    return brokenLines.map((line) => `${path}: line ${line} is not of the form NAME=value and was skipped`);
  });
}

/** The development page address, or the empty text. */
export const devRendererUrl = (isPackaged: boolean, env: Env = process.env): string =>
  isPackaged ? '' : (env[PAGE_URL_VARIABLE] ?? '');
