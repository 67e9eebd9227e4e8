/*
 * Table tests for the way from an engine's raw output to what a failed run shows: events from
 * output lines, the crash message from exit code, signal and standard error, and the code chosen
 * for a stage, message and mode.
 */
import { describe, expect, it } from 'vitest';
import { engineErrorCode } from './engineErrorCode.ts';
import { parseLine } from './engineLines.ts';
import { crashMessage, lastMeaningfulLine, stderrTail } from './engineStderr.ts';

describe('an engine line', () => {
  // The row with a non-numeric "t" expects no time at all, and the row with its own "runId" must
  // still come out as run-1.
  it.each([
    ['{"type":"stage","stage":"audio","pct":0.2}', { type: 'stage', stage: 'audio', pct: 0.2, message: '' }],
    [
      '{"type":"stage","stage":"audio","pct":1,"t":"x"}',
      { type: 'stage', stage: 'audio', pct: 1, message: '' },
    ],
    ['{"type":"done"}', { type: 'done', outputs: [] }],
    ['{"type":"done","outputs":["a.mp4"],"timing":3}', { type: 'done', outputs: ['a.mp4'] }],
    ['{"type":"error","runId":"other"}', { type: 'error', stage: 'render', message: '' }],
  ])('%s', (line, event) => {
    expect(parseLine(line, 'run-1')).toEqual({ runId: 'run-1', ...event });
  });

  // The alive line is valid JSON, but its type is none that parseLine knows, so it ends in the
  // default case.
  it.each(['', 'null', '[1]', '7', '"text"', 'Traceback', ' {"type":"alive"} '])(
    '%j gives no event',
    (line) => {
      expect(parseLine(line, 'run-1')).toBeNull();
    },
  );
});

describe('an engine that ended without a word', () => {
  // In the first row the last line is chatter and the first a warning, so the middle one is told.
  // "reading frames" is left out because a signal ended the engine and the line names no error.
  it.each([
    [
      1,
      null,
      'x.py:3: FutureWarning: old\nValueError: bad width\n[mp_a] chatter',
      'engine exited with code 1: ValueError: bad width',
    ],
    [1, null, '', 'engine exited with code 1'],
    [
      null,
      'SIGKILL',
      'reading frames',
      'engine exited with signal SIGKILL (the system stopped it, usually because the Mac ran out of memory)',
    ],
    [null, 'SIGSEGV', 'Fatal: heap', 'engine exited with signal SIGSEGV: Fatal: heap'],
  ])('code %s, signal %s', (code, signal, stderr, message) => {
    expect(crashMessage(code, signal, stderr)).toBe(message);
  });

  it('puts the full disk first', () => {
    expect(crashMessage(1, null, 'av: ENOSPC')).toMatch(/^Not enough disk space — free some space/);
  });

  it('leaves telemetry out and cuts long lines', () => {
    // 199 characters and the ellipsis make exactly the 200 that a line may have.
    expect(stderrTail('one\nportable_clearcut_uploader x\ntwo')).toBe('one\ntwo');
    expect(lastMeaningfulLine('y'.repeat(300))).toBe(`${'y'.repeat(199)}…`);
  });
});

// Several rows satisfy two conditions at once and so pin their order: the exit text beats street
// mode, and the assemble stage counts as street even in edit mode.
it.each([
  ['spawn', 'x', undefined, 'LMX-ENGINE-3001'],
  ['quote', 'this shoot is longer than it was priced for: 9', undefined, 'LMX-MC-6105'],
  ['render', 'Engine Exited With Code 2', 'street', 'LMX-ENGINE-3002'],
  ['analyze', 'street: nothing to assemble', 'street', 'LMX-STREET-7001'],
  ['assemble', 'input 2 has no readable picture', 'edit', 'LMX-STREET-7003'],
  ['render', 'bad', 'edit', 'LMX-ENGINE-3003'],
])('stage %s with "%s" in mode %s is %s', (stage, message, mode, code) => {
  expect(engineErrorCode(stage, message, mode)).toBe(code);
});
