import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { listOrNone } from '../paths/listOrNone.ts';
import { LOG_FILES } from './logFile.ts';

const TIMING_RECORDS = 20;

interface DiagnosticsSource {
  appVersion: string;
  runtime: { name: string; version: string };
  logFolder: string;
  timingFolder: string;
}

const readOrNote = (path: string): string => {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return '(unreadable)';
  }
};

/** The newest timing records, oldest first: their names begin with the start time. */
function collectTimingRecords(folder: string, keep: number): string {
  const names = listOrNone(folder)
    .filter((name) => name.endsWith('.json'))
    .sort()
    .slice(-keep);
  if (names.length === 0) return '---- timing ----\n(no timing records)';
  return names.map((name) => `---- timing/${name} ----\n${readOrNote(join(folder, name))}`).join('\n');
}

/** Everything support needs, as one text. */
export function collectDiagnostics({
  appVersion,
  runtime,
  logFolder,
  timingFolder,
}: DiagnosticsSource): string {
  const line = (label: string, value: string) => `${`${label}:`.padEnd(9)} ${value}`;
  const logs = LOG_FILES.filter((name) => existsSync(join(logFolder, name))).map(
    (name) => `---- ${name} ----\n${readOrNote(join(logFolder, name))}`,
  );
  return [
    '==== Tessary diagnostics ====',
    line('app', appVersion),
    line(runtime.name, runtime.version || 'unknown'),
    line('platform', `${process.platform} ${process.arch}`),
    line('time', new Date().toISOString()),
    '='.repeat(28),
    '',
    ...logs,
    '',
    collectTimingRecords(timingFolder, TIMING_RECORDS),
  ].join('\n');
}
