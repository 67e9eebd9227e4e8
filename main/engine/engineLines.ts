/*
 * Turns the text that an engine prints into typed events. The line splitter rebuilds whole lines
 * from chunks that may break anywhere, and the parser reads one line as JSON and copies over just
 * the fields it knows. Events carry the caller's run id, whatever the line itself says.
 */
import { parseJson } from '../../shared/general/parseJson.ts';
import { isRec, listOf } from '../../shared/general/typeGuards.ts';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';

const textOr = (value: unknown, fallback: string): string =>
  value === undefined || value === null ? fallback : String(value);
/**
 * Made for spreading: a missing or non-numeric time leaves the key out instead of setting it to
 * undefined.
 */
const clock = (t: unknown): { t?: number } => (typeof t === 'number' ? { t } : {});

/** One line of the engine's output as an event of the run, or null for anything else. */
export function parseLine(line: string, runId: string): EngineEvent | null {
  const value = parseJson(line.trim());
  if (!isRec(value)) return null;
  switch (value.type) {
    case 'stage':
      return {
        type: 'stage',
        runId,
        stage: String(value.stage),
        pct: Number(value.pct),
        message: textOr(value.message, ''),
        ...clock(value.t),
      };
    case 'words':
      return { type: 'words', runId, words: listOf(value.words) };
    case 'partial':
      return { type: 'partial', runId, highlights: listOf(value.highlights) };
    case 'done':
      return {
        type: 'done',
        runId,
        outputs: listOf(value.outputs) as string[],
        ...(isRec(value.timing) ? { timing: value.timing } : {}),
      };
    case 'error':
      return {
        type: 'error',
        runId,
        stage: textOr(value.stage, 'render'),
        message: textOr(value.message, ''),
        ...clock(value.t),
      };
    default:
      return null;
  }
}

/**
 * Compares the exact text, so a space or a further key inside the braces makes it false.
 */
export const isAliveLine = (line: string): boolean => line.trim() === '{"type":"alive"}';

/** Cuts a stream of text chunks into complete lines; what follows the last line feed waits. */
export function createLineSplitter(onLine: (line: string) => void): (chunk: string) => void {
  let rest = '';
  return (chunk) => {
    const lines = (rest + chunk).split('\n');
    // With "a\nb" and then "c\n", the first call emits "a" and keeps "b", the second emits "bc"
    // and keeps "".
    rest = lines.pop() ?? '';
    for (const line of lines) onLine(line);
  };
}
