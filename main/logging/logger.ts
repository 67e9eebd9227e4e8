import { inspect } from 'node:util';
import type { LogLevel } from '../../bridge/records/host.ts';
import type { LogFile } from './logFile.ts';

/** A scoped logger; the detail is written after the message. */
export interface Logger {
  info(message: string, detail?: unknown): void;
  warn(message: string, detail?: unknown): void;
  error(message: string, detail?: unknown): void;
  debug(message: string, detail?: unknown): void;
}

/** In rising order of detail. */
const LEVELS: readonly LogLevel[] = ['error', 'warn', 'info', 'debug'];

interface Sink {
  level: LogLevel;
  write(line: string): void;
}

let sinks: Sink[] = [];
/** Lines from before the log was set up; null once it is. */
let early: { rank: number; line: string }[] | null = [];

const asLevel = (text: string): LogLevel => LEVELS.find((level) => level === text) ?? 'info';

const detailText = (detail: unknown): string =>
  detail === undefined ? '' : ` ${inspect(detail, { depth: 5, breakLength: Infinity })}`;

function pass(rank: number, line: string): void {
  for (const sink of sinks) {
    if (LEVELS.indexOf(sink.level) < rank) continue;
    try {
      sink.write(line);
    } catch {
      // A full disk must not stop the work that only wanted to be noted.
    }
  }
}

function write(scope: string, level: LogLevel, message: string, detail?: unknown): void {
  const rank = LEVELS.indexOf(level);
  if (!early && !sinks.some((sink) => LEVELS.indexOf(sink.level) >= rank)) return;
  const time = new Date().toISOString().replace('T', ' ').replace('Z', '');
  const line = `[${time}] [${level}] (${scope}) ${message}${detailText(detail)}`;
  if (early) early.push({ rank, line });
  else pass(rank, line);
}

export function getLogger(scope: string): Logger {
  const at = (level: LogLevel) => (message: string, detail?: unknown) => write(scope, level, message, detail);
  return { info: at('info'), warn: at('warn'), error: at('error'), debug: at('debug') };
}

/** Where lines go from now on; the answer is the level in force. */
export function openSinks(file: LogFile | null, fileLevel: string, toConsole: boolean): LogLevel {
  const level = asLevel(fileLevel);
  sinks = [
    ...(file ? [{ level, write: file.write }] : []),
    ...(toConsole ? [{ level: 'debug' as const, write: console.log }] : []),
  ];
  const held = early ?? [];
  early = null;
  for (const { rank, line } of held) pass(rank, line);
  return level;
}
