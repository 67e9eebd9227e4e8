/*
 * Asks the app for framing previews and for long face passes, then checks the answers, the number
 * of engine passes and that nothing stays behind. All tests share one app and one hour-long film,
 * long enough for a pass to be caught at work and cancelled. Processes are observed from outside
 * the page, since a null answer alone would not prove that the engine has stopped.
 */
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openPaidRuns, type PaidRuns } from '../drivers/window/paidRuns.ts';
import { realPeople } from '../fixtures/realPeople.ts';

let runs: PaidRuns;
let hour: string;
beforeAll(async () => {
  const people = [{ who: 'glasses' as const, size: 0.8, x: 0.3, talks: [] }];
  const [opened, film] = await Promise.all([
    openPaidRuns(),
    realPeople({ width: 320, height: 180, shots: [{ seconds: 6, wall: 'gray', people }] }),
  ]);
  runs = opened;
  hour = join(runs.folder, 'hour.mp4');
  // 599 repeats after the first play make 600 × 6 s = 3600 s. Copying the stream avoids encoding
  // an hour of video.
  execFileSync('ffmpeg', ['-v', 'error', '-stream_loop', '599', '-i', film, '-c', 'copy', hour]);
});
afterAll(() => runs[Symbol.asyncDispose]());

test('previews are made, shared, dropped or failed as the page clicks through its clips', async () => {
  const broken = join(runs.folder, 'broken.mp4');
  writeFileSync(broken, 'no video');
  const answers = await runs.app().page.evaluate(
    (video, noVideo) => {
      const ask = (path: string, start: number, options?: { background: true }) =>
        window.lumvex.previewReframe(path, [], { start, end: start + 1 }, null, null, options);
      // All five are asked at once so that they meet in the queue. The first two want the same
      // second, one of them in the background, and the request for second 3 is overtaken by the
      // one for second 4.
      return Promise.all([
        ask(video, 1, { background: true }),
        ask(video, 1),
        ask(noVideo, 2),
        ask(video, 3),
        ask(video, 4),
      ]);
    },
    hour,
    broken,
  );
  const framedFrom = (start: number) => ({ segments: [{ start, end: start + 1, crops: [{ track: 0 }] }] });
  expect(answers).toMatchObject([framedFrom(1), framedFrom(1), null, { dropped: true }, framedFrom(4)]);
  const log = runs.app().host.log();
  // Five requests need three passes: the two for second 1 share one, and the one for second 3
  // never starts.
  expect(log.match(/engine pass start/g)).toHaveLength(3);
  expect(log).toContain('reframe preview: dropped 1 stale queued preview(s)');
  await expect.poll(runs.leftOvers).toEqual([]);
});

// The word serves both as the choice of call and as the token by which that call is cancelled.
test.each(['scan', 'follow'])(
  'cancelling a %s answers null and leaves no process and no folder',
  async (kind) => {
    const { page } = runs.app();
    // Left pending on purpose, because it only settles once the cancel below gets through.
    const answer = page.evaluate(
      (path, token) =>
        token === 'scan'
          ? window.lumvex.scanFaces(path, { end: 3600 }, token)
          : window.lumvex.followPerson(
              path,
              { clicks: [{ t: 1800, x: 0.3, y: 0.5, w: 0.2, h: 0.4 }], from: 0, known: [] },
              token,
            ),
      hour,
      kind,
    );
    // A cancel sent before the engine decodes pictures would not show that running processes are
    // stopped.
    while (runs.engineProcesses().filter(({ command }) => command.includes('rawvideo')).length === 0)
      await wait(20);
    const working = runs.engineProcesses().filter(({ command }) => command.includes('rawvideo'));
    await page.evaluate(
      (token) => window.lumvex[token === 'scan' ? 'cancelFaceScan' : 'cancelFollow'](token),
      kind,
    );
    expect(await answer).toBeNull();
    // The ids were noted before the cancel and include the parents, so a parent that outlives its
    // decoder is noticed too.
    const gone = new Set(working.flatMap(({ pid, parent }) => [pid, parent]));
    while (runs.engineProcesses().some(({ pid }) => gone.has(pid))) await wait(20);
    await expect.poll(runs.leftOvers).toEqual([]);
  },
);
