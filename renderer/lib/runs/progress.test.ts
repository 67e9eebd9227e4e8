import { describe, expect, it } from 'vitest';
import { EtaEstimator, etaLabel, fmtElapsed } from './eta.ts';
import { failedRowKey, stageRows } from './stageRows.ts';
import {
  appendStage,
  CLIPS_STAGES,
  EXPORT_STAGES,
  MULTICAM_ANALYZE_STAGES,
  type StageDef,
  stageLabel,
} from './stages.ts';

const logOf = (seconds: Record<string, number>) =>
  Object.entries(seconds).map(([key, sec]) => ({ key, at: sec * 1000 }));

interface Case {
  name: string;
  stages: readonly StageDef[];
  log: Record<string, number>;
  now: number;
  failed?: string;
  finished?: boolean;
  rows: string[];
}

const cases: Case[] = [
  {
    name: 'nothing reported yet',
    stages: CLIPS_STAGES,
    log: {},
    now: 9,
    finished: true,
    rows: ['pending', 'pending', 'pending', 'pending'],
  },
  {
    name: 'two keys of one row',
    stages: CLIPS_STAGES,
    log: { probe: 0, audio: 2, transcribe: 5 },
    now: 9,
    rows: ['done 5', 'current 4', 'pending', 'pending'],
  },
  {
    name: 'a run that starts late',
    stages: CLIPS_STAGES,
    log: { highlights: 0 },
    now: 1,
    rows: ['done', 'done', 'current 1', 'pending'],
  },
  {
    name: 'skipped rows',
    stages: EXPORT_STAGES,
    log: { transcribe: 0, render: 60 },
    now: 90,
    rows: ['done 90', 'done', 'done', 'done', 'current 30'],
  },
  {
    name: 'a finished run',
    stages: EXPORT_STAGES,
    log: { transcribe: 0, render: 60, done: 120 },
    now: 200,
    rows: ['done 120', 'done', 'done', 'done', 'done 60'],
  },
  {
    name: 'a failure',
    stages: CLIPS_STAGES,
    log: { probe: 0, transcribe: 10 },
    now: 25,
    failed: 'transcribe',
    rows: ['done 10', 'failed 15', 'pending', 'pending'],
  },
  {
    name: 'a failure that is looked at later',
    stages: CLIPS_STAGES,
    log: { probe: 0, transcribe: 10, done: 25 },
    now: 900,
    failed: 'transcribe',
    rows: ['done 10', 'failed 15', 'pending', 'pending'],
  },
];

it.each(cases)('the checklist of $name', ({ stages, log, now, failed, finished, rows }) => {
  const told = stageRows(stages, logOf(log), now * 1000, failed ?? null, finished ?? false);
  expect(
    told.map(({ state, elapsedSec }) => (elapsedSec === null ? state : `${state} ${elapsedSec}`)),
  ).toEqual(rows);
});

it('marks the row where a run last was when the failing stage has none', () => {
  expect(failedRowKey(MULTICAM_ANALYZE_STAGES, logOf({ ingest: 0, sync: 1 }), 'recut')).toBe('sync');
  expect(failedRowKey(MULTICAM_ANALYZE_STAGES, logOf({ x: 0 }), 'recut')).toBe('recut');
});

it('keeps the first time of a stage', () => {
  const log = appendStage([], 'audio', 1);
  expect(appendStage(log, 'audio', 2)).toBe(log);
  expect(stageLabel(EXPORT_STAGES, 'overlay-render')).toBe('Making the video');
  expect(stageLabel(EXPORT_STAGES, 'probe')).toBeNull();
});

describe('the time left', () => {
  it('waits for a sound sample and then moves slowly', () => {
    const eta = new EtaEstimator();
    expect([eta.update(60, 0.04), eta.update(4, 0.5), eta.update(9, Number.NaN)]).toEqual([null, null, null]);
    expect(eta.update(20, 0.25)).toBe(60);
    expect(eta.update(21, 0.5)).toBeCloseTo(54.15);
  });

  it.each([
    [59.9, 'under a minute left'],
    [89, 'about 1 min left'],
    [90, 'about 2 min left'],
  ])('%d s reads "%s"', (seconds, label) => expect(etaLabel(seconds)).toBe(label));

  it.each([
    [59, '59s'],
    [65, '1:05'],
    [4500, '75:00'],
  ])('%d s elapsed reads "%s"', (seconds, text) => expect(fmtElapsed(seconds)).toBe(text));
});
