import { expect, it } from 'vitest';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import { type RunOwner, routeRunEvent } from './routeRunEvent.ts';

const done = (runId: string, outputs: string[], timing?: object): EngineEvent =>
  ({ type: 'done', runId, outputs, ...(timing ? { timing } : {}) }) as EngineEvent;

it.each<[string, EngineEvent, string[]]>([
  ['the first owner takes it', done('run-1', ['a.mp4']), ['history a.mp4', 'end run-1', 'folder run-1']],
  [
    'nobody’s run goes to the single export',
    done('run-9', ['a.mp4', 'b.JSON', '']),
    ['history a.mp4', 'end run-9', 'export run-9'],
  ],
  ['a first pass ends nothing', done('run-1', ['a.mp4'], { pass: 'analyze' }), []],
  ['a proxy is no export', done('proxy-1', ['a.mp4']), ['end proxy-1', 'export proxy-1']],
  [
    'neither is a multi-camera master',
    done('run-1', ['master.mp4'], { pass: 'render' }),
    ['end run-1', 'folder run-1'],
  ],
  [
    'an orphaned stage is dropped',
    { type: 'stage', runId: 'run-9', stage: 'audio', pct: 0, message: '' },
    [],
  ],
])('%s', (_name, event, expected) => {
  const seen: string[] = [];
  const owner = (name: string): RunOwner => ({
    owns: (runId) => runId === 'run-1',
    onEvent: ({ runId }) => seen.push(`${name} ${runId}`),
  });
  routeRunEvent(event, {
    owners: [owner('folder'), owner('clips')],
    record: (outputs) => seen.push(`history ${outputs.join()}`),
    ended: ({ runId }) => seen.push(`end ${runId}`),
    orphans: { takes: ({ type }) => type !== 'stage', onEvent: ({ runId }) => seen.push(`export ${runId}`) },
  });
  expect(seen).toEqual(expected);
});
