/*
 * Exercises timing of a job from its events to the log line and the JSON file, with real files in
 * a temporary folder and a clock that the test moves by hand. The first test drives the tracker
 * through both passes of a render and an event that arrives too late. The second calls the writer
 * and the formatter directly to pin down pruning and shortening. The third checks that device
 * facts still give a line when their probes throw or never answer.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { formatDeviceFacts, gatherDeviceFacts } from './deviceFacts.ts';
import { formatJobTimingLine, type TimingRecord, writeJobTiming } from './timingRecord.ts';
import { trackJobTiming } from './trackJobTiming.ts';

/**
 * Each test gets its own folder, since the tests compare whole directory listings and a leftover
 * file would fail them.
 */
let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'tessary-timing-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/**
 * Both passes carry the same figures, so each total in the expected line is double what stands
 * here: ffmpeg CPU is 2 × (3 + 0.5) = 7.0s.
 */
const pass = (name: string) => ({
  pass: name,
  wall_s: 2,
  process_cpu_s: 1,
  ffmpeg: { calls: 1, utime_s: 3, stime_s: 0.5 },
  stages: [{ stage: 'audio', t0: 0, t1: 1.5 }],
  stats: { faces: { decode: 'sw', sampled_fps: 5 } },
});

it('writes one record for a render of two passes', async () => {
  const lines: string[] = [];
  const log = {
    info: (line: string) => lines.push(line),
    warn: (line: string) => lines.push(line),
    error() {},
    debug() {},
  };
  // The tracker reads this variable through `now`, so adding 10 000 later gives exactly
  // wall=10.0s, and rtf is 10 / 20 = 0.50x.
  let ms = Date.UTC(2026, 0, 1);
  const sent: string[] = [];
  const send = trackJobTiming({
    runId: 'run-1',
    mode: 'edit',
    folder,
    log,
    now: () => ms,
    send: (event) => sent.push(event.type),
    context: { media: { processedSec: 20 } },
  });
  send({ type: 'stage', runId: 'run-1', stage: 'audio', pct: 0, message: '' });
  // An analyze pass leaves the record open; only the composite pass below produces the line and
  // the file.
  send({ type: 'done', runId: 'run-1', outputs: [], timing: pass('analyze') });
  ms += 10_000;
  send({ type: 'done', runId: 'run-1', outputs: ['a.mp4'], timing: pass('composite') });
  // The record is closed by now: this event still reaches `send`, but adds neither a second line
  // nor a second file.
  send({ type: 'error', runId: 'run-1', stage: 'late', message: 'late' });
  expect(sent).toEqual(['stage', 'done', 'done', 'error']);
  expect(lines).toEqual([
    'job timing mode=edit runId=run-1 outcome=done wall=10.0s rtf=0.50x engine_wall=4.0s engine_cpu=2.0s ' +
      'ffmpeg=2calls/7.0s_cpu stages=analyze:audio:1.5s,composite:audio:1.5s faces=sw/5fps faces=sw/5fps',
  ]);
  // The tracker does not wait for its write, so the folder has to be polled.
  await expect.poll(() => readdirSync(folder)).toEqual(['2026-01-01T00-00-00-000Z-run-1.json']);
  await expect
    .poll(() => JSON.parse(readFileSync(join(folder, readdirSync(folder)[0] ?? ''), 'utf8')).engine.length)
    .toBe(2);
});

it('keeps the newest records', async () => {
  // With a limit of 2 and the new record counted, the oldest JSON file must go, while the text
  // file is neither counted nor removed.
  for (const name of ['2025-a.json', '2025-b.json', 'keep.txt']) writeFileSync(join(folder, name), '{}');
  const record: TimingRecord = {
    runId: 'r',
    mode: 'clips',
    startedAt: '2026-01-01T00:00:00.000Z',
    wallMs: 5,
    outcome: 'error',
    stagesSeen: [{ stage: 'audio', t: 1 }],
    error: 'x'.repeat(300),
  };
  // Awaiting the writer also waits for its pruning, so the listing can be read at once.
  await writeJobTiming(folder, record, 2);
  expect(readdirSync(folder).sort()).toEqual(['2025-b.json', '2026-01-01T00-00-00-000Z-r.json', 'keep.txt']);
  expect(formatJobTimingLine(record)).toBe(
    `job timing mode=clips runId=r outcome=error wall=0.0s stages_seen=audio@1.0s error="${'x'.repeat(120)}"`,
  );
});

it('tells of a device whatever can be read', async () => {
  const fail = (): never => {
    throw new Error('no');
  };
  const facts = await gatherDeviceFacts(
    {
      cpus: () => [{ model: ' A "B" ' }],
      totalMemory: fail,
      // This promise never settles, so the test can finish only if gathering stops waiting for it.
      gpu: () => new Promise(() => {}),
      onBattery: fail,
      thermal: fail,
      freeDiskBytes: fail,
    },
    1,
  );
  expect(formatDeviceFacts(facts)).toBe('tier=low cpu="A \\"B\\"" cores=1 ram=0.0GB disk_free=?');
});
