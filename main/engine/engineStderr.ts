/*
 * Condenses an engine's standard error into one failure message. Text is bounded while it is
 * collected; after the exit, the last line that is not telemetry, a Python warning or logging
 * chatter is joined to the exit code or signal. The check for a full disk reads the whole filtered
 * tail instead, so it also works when a later line hides the cause.
 */
import { DISK_FULL, isDiskFull } from '../../shared/errors/diskFull.ts';

/** How much of the end of an engine's standard error is kept for the failure message. */
const STDERR_MAX_CHARS = 64_000;
const TAIL_CHARS = 4_000;
const LINE_CHARS = 200;

export const boundStderr = (kept: string, chunk: string, limit = STDERR_MAX_CHARS): string =>
  (kept + chunk).slice(-limit);

export const isTelemetryNoise = (line: string): boolean =>
  /clearcut|portable_clearcut_uploader|Source Location Trace/.test(line);

function isPythonWarning(line: string): boolean {
  const text = line.trim();
  // Must come first: "ValueError: x.py:3: UserWarning: y" would otherwise match the second warning
  // pattern and be lost.
  if (/^\w*(Error|Exception): /.test(text)) return false;
  return (
    /^[A-Za-z]*Warning: /.test(text) ||
    /\.py:\d+: [A-Za-z]*Warning: /.test(text) ||
    text.startsWith('warnings.warn(')
  );
}

/**
 * Anchored at the start of the line, which isEngineChatter trims first so that indented lines
 * match too.
 */
const CHATTER = [
  /^[IWE]\d{4} \d{2}:\d{2}:\d{2}/,
  /^INFO: /,
  /^WARNING: All log messages before absl/,
  /^\[PYI-\d+:\w+\] /,
  /^\[[a-z][a-z_-]*\] /,
  /^\*\*\* Check failure stack trace: \*\*\*/,
  /^@\s+0x[0-9a-f]+\b/i,
];

const isEngineChatter = (line: string): boolean => {
  const text = line.trim();
  return CHATTER.some((pattern) => pattern.test(text));
};

const looksLikeError = (line: string): boolean =>
  /\w*(Error|Exception)\b|Fatal|Check failed|terminat|Errno/i.test(line);

/**
 * Filters before it cuts, so telemetry takes up none of the length.
 */
export const stderrTail = (text: string, length = TAIL_CHARS): string =>
  text
    .split('\n')
    .filter((line) => !isTelemetryNoise(line))
    .join('\n')
    .slice(-length);

/** A sentence put in front of the raw text when the disk was full. */
export const friendlyEngineError = (raw: string): string => (isDiskFull(raw) ? `${DISK_FULL} ` : '');

export function lastMeaningfulLine(text: string): string {
  const line = text
    .split('\n')
    .findLast(
      (each) =>
        each.trim() !== '' && !isTelemetryNoise(each) && !isPythonWarning(each) && !isEngineChatter(each),
    );
  const trimmed = line?.trim() ?? '';
  return trimmed.length > LINE_CHARS ? `${trimmed.slice(0, LINE_CHARS - 1)}…` : trimmed;
}

/** The failure message for an engine that exited without an "error" line. */
export function crashMessage(code: number | null, signal: string | null, stderr: string): string {
  const ended = signal
    ? `engine exited with signal ${signal}${
        signal === 'SIGKILL' ? ' (the system stopped it, usually because the Mac ran out of memory)' : ''
      }`
    : `engine exited with code ${code}`;
  const line = lastMeaningfulLine(stderr);
  // After a signal the last line may be mere progress, so it is added only if it looks like an
  // error; after an exit code any line left over is.
  const told = line !== '' && (!signal || looksLikeError(line)) ? `${ended}: ${line}` : ended;
  return friendlyEngineError(stderrTail(stderr)) + told;
}
