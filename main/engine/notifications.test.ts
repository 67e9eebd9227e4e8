import { expect, it } from 'vitest';
import { NOTHING_LEFT } from '../../shared/clips/nothingLeft.ts';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import { notifyFor } from './notifications.ts';

const done = (...outputs: string[]): EngineEvent => ({ type: 'done', runId: 'run-1', outputs });

it.each([
  [done('/out/a.MP4'), { title: 'Export ready', body: 'a.MP4', reveal: '/out/a.MP4' }],
  [done('C:\\out\\a.mov', 'b.mov'), { title: '2 clips ready', body: 'a.mov', reveal: 'C:\\out\\a.mov' }],
  [done('/tmp/analysis.json'), null],
  [done(), null],
  [
    { type: 'error', runId: 'run-1', stage: 'audio', message: 'no' } as const,
    { title: 'Job failed', body: 'no' },
  ],
  [
    { type: 'error', runId: 'run-1', stage: NOTHING_LEFT, message: 'no others' } as const,
    { title: 'Search finished', body: 'no others' },
  ],
])('tells of %j only while the window is in the background', (event, plan) => {
  expect(notifyFor(event, false)).toEqual(plan);
  expect(notifyFor(event, true)).toBeNull();
});
