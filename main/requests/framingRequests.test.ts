/*
 * Tests the framing handlers against a fake engine whose passes finish only when a test ends them.
 * A pass records its request and the job file it was given; ending it writes a result, emits the
 * done event and resolves with an exit code, so that queueing, cancelling and result checks can be
 * followed step by step. Each test gets a faked setTimeout and a scratch temporary folder, and
 * passes it leaves running are ended afterwards.
 */
import { existsSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { scratchFolder } from '../../tests/drivers/scratchFolder.ts';
import type { PassRequest, PassResult } from '../engine/runPass.ts';
import { createRuns } from '../engine/runs.ts';
import { framingRequests } from './framingRequests.ts';
import type { Asker } from './hostBridge.ts';

/**
 * The test file itself is the input, since the handlers want a local path and the fake engine
 * never decodes it.
 */
const VIDEO = fileURLToPath(import.meta.url);
const TIMELINE = { version: 1 };
const DROPPED = { dropped: true };

/** The requests with an engine whose passes end when the test says so. */
function host() {
  const runs = createRuns();
  const send = vi.fn();
  const leaving = new Set<() => void>();
  // Keeps only the listeners for load-start, which `reload` calls to play a page load. Other
  // events are accepted and never fire.
  const on = (event: string, leave: () => void) => {
    if (event === 'load-start') leaving.add(leave);
    return () => leaving.delete(leave);
  };
  const asker = { send, window: { on } } as unknown as Asker;
  const passes: (PassRequest & {
    job: Record<string, unknown>;
    end(result: unknown, change?: { code?: number; output?: string }): void;
  })[] = [];
  const runPass = (request: PassRequest) =>
    new Promise<PassResult>((resolve) => {
      // The job file is parsed at once, because the work folder is removed by the time the request
      // is answered.
      passes.push({
        ...request,
        job: JSON.parse(readFileSync(request.jobPath, 'utf8')),
        // The defaults play a success: code 0 and a result.json in the work folder.
        end(result, { code = 0, output = join(request.workdir, 'result.json') } = {}) {
          // Writes only inside the work folder, so a test can name a file elsewhere without
          // overwriting it. An undefined result has no JSON text, so the file then holds the word
          // torn, which does not parse.
          if (output.startsWith(request.workdir)) writeFileSync(output, JSON.stringify(result) ?? 'torn');
          // Sent before the promise resolves, so the caller knows the output path when the exit
          // code arrives.
          request.onEvent({ type: 'done', runId: request.runId, outputs: [output] });
          resolve({ code } as PassResult);
        },
      });
    });
  const requests = framingRequests({ engine: { runs, runPass } });
  const select = (start: number, options?: object, punch?: object) =>
    requests.previewReframe(asker, VIDEO, [], { start, end: 99 }, null, punch, options);
  started.push(passes);
  return {
    ...requests,
    asker,
    send,
    runs,
    passes,
    select,
    // The set is copied first, since a listener may remove itself while the others are called.
    reload: () => [...leaving].forEach((leave) => void leave()),
    starts: () => passes.map(({ job }) => (job.trim as { start: number }).start),
  };
}

/**
 * Holds the same arrays that `runPass` pushes to, so passes that start late are found by the
 * cleanup as well.
 */
const started: { workdir: string; end(result: unknown): void }[][] = [];
beforeEach(() => {
  // Only setTimeout is faked: promises and setImmediate still move on, while a test decides when
  // the time for keeping a guess is over.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  // The project itself may lie below the system's temporary folder.
  vi.stubEnv('TMPDIR', scratchFolder());
});
afterEach(async () => {
  vi.useRealTimers();
  // Ending a pass lets the next one in its lane start.
  for (const passes of started.splice(0))
    for (const pass of passes) {
      // A work folder that still exists marks a pass that no test has ended.
      if (existsSync(pass.workdir)) pass.end(null);
      // Waits until the folder is gone and then one turn more, so that a queued pass can start. It
      // is appended to the array being walked, and the loop reaches it too.
      while (existsSync(pass.workdir)) await new Promise(setImmediate);
      await new Promise(setImmediate);
    }
});

describe('previewReframe', () => {
  test('one that is cancelled ends while it runs, and never begins while it waits', async () => {
    // Two previews run at once, so a and b start and c waits. Cancelling a and c and then ending a
    // with code 1 answers both with null, and c never becomes a third pass.
    const { runs, passes, select } = host();
    const answers = ['a', 'b', 'c'].map((run) => select(1, { run }));
    for (const { runId } of passes) expect(runId).toMatch(/^reframe-preview-[ab]$/);
    for (const run of ['a', 'c']) runs.cancelRender(`reframe-preview-${run}`);
    passes[0]!.end(null, { code: 1 });
    expect([await answers[0], await answers[2], passes.length]).toEqual([null, null, 2]);
    // Both cancelled ids are taken out again, the one that never started included.
    expect(runs.cancelled.size).toBe(0);
  });

  const word = { word: 'Hi', start: 1, end: 2 };
  const punch = { enabled: true };
  // Each row holds the trailing arguments, the job fields they should add and the word as it
  // should be written. An empty span, a cap of 2.5 or 5 and values of a wrong kind add nothing.
  // Parts come out sorted and without repeats or misfits: 30, 10, 10, -1 and x give 10 and 30. The
  // word keeps its speaker only when labels or a rhythm need it, its speakerConf only for a
  // rhythm, and the unknown field never.
  test.each<[string, unknown[], object, object]>([
    ['nothing invalid', [{ start: 3, end: 3 }, 2.5, [], 'x'], {}, word],
    [
      'a trim and a cap',
      [{ start: 3, end: 4, more: 1 }, 4, null],
      { trim: { start: 3, end: 4 }, maxPeople: 4 },
      word,
    ],
    ['labels', [null, 5, null, { speakers: {} }], { speakerLabels: true }, { ...word, speaker: 1 }],
    [
      'parts',
      [null, null, null, { speakers: { parts: [30, 10, 10, -1, 'x'] } }],
      { speakerLabels: true, speakerParts: [10, 30] },
      { ...word, speaker: 1 },
    ],
    ['a rhythm', [null, null, punch], { streetPunch: punch }, { ...word, speaker: 1, speakerConf: 0.5 }],
  ])('its job holds %s', async (_, [trim, maxPeople, rhythm, options], fields, written) => {
    const { previewReframe, asker, passes } = host();
    const answer = previewReframe(
      asker,
      VIDEO,
      [{ ...word, speaker: 1, speakerConf: 0.5, more: 1 }],
      trim,
      maxPeople,
      rhythm,
      options,
    );
    // Read without an await: with a free place in the lane, the handler reaches `runPass` in the
    // same turn.
    const { job, workdir, jobPath, end } = passes[0]!;
    const wordsPath = join(workdir, 'words.json');
    const api = expect.objectContaining({ sessionToken: '', jobId: 'preview' });
    expect(job).toEqual({
      mode: 'edit',
      input: VIDEO,
      outputDir: workdir,
      wordsPath,
      api,
      trackingMode: 'follow',
      ...fields,
    });
    // The mask leaves the permission bits, which must let only the owner read and write the job
    // file.
    expect([JSON.parse(readFileSync(wordsPath, 'utf8')), statSync(jobPath).mode & 0o777]).toEqual([
      [written],
      0o600,
    ]);
    end(TIMELINE);
    expect([await answer, existsSync(workdir)]).toEqual([TIMELINE, false]);
  });

  // The last two rows end with code 0 and still answer null. One names an existing JSON file
  // outside the work folder, the other a valid timeline inside it under the wrong extension.
  test.each<[string, unknown, (workdir: string) => object]>([
    ['a failed engine', TIMELINE, () => ({ code: 1 })],
    ['a torn result', undefined, () => ({})],
    [
      'a result outside the temporary folder',
      TIMELINE,
      () => ({ output: fileURLToPath(new URL('../../package.json', import.meta.url)) }),
    ],
    ['a result of another kind', TIMELINE, (workdir) => ({ output: join(workdir, 'result.txt') })],
  ])('%s answers null', async (_, result, change) => {
    const { select, passes } = host();
    const answer = select(1);
    passes[0]!.end(result, change(passes[0]!.workdir));
    expect(await answer).toBeNull();
  });

  test("a new selection drops the waiting ones and every waiting guess, but never Street's", async () => {
    const { select, passes, starts } = host();
    // These two fill the lane, so the later ones wait. The plain selection of 5 gets 4 and the
    // guess at 5 dropped, while 3 stays because it carries a punch. The 6 also carries one and
    // drops nothing. Ending 1 and 2 therefore starts 3 and 5, and 6 goes on waiting.
    const running = [select(1), select(2)];
    const [, earlier, ownGuess] = [select(3, undefined, punch), select(4), select(5, { background: true })];
    void select(5);
    expect([await earlier, await ownGuess]).toEqual([DROPPED, DROPPED]);
    void select(6, undefined, punch);
    for (const [index, answer] of running.entries()) {
      passes[index]!.end(TIMELINE);
      await answer;
    }
    expect(starts()).toEqual([1, 2, 3, 5]);
  });

  test('a guess is shared while it runs and for two seconds more, unless it failed', async () => {
    const { select, passes, starts } = host();
    // The selection joins the running guess, so two answers come from one pass.
    const answers = [select(1, { background: true }), select(1)];
    passes[0]!.end(TIMELINE);
    expect(await Promise.all(answers)).toEqual([TIMELINE, TIMELINE]);
    // After 1999 ms the kept result still answers; one millisecond later the same selection starts
    // a second pass.
    vi.advanceTimersByTime(1999);
    expect([await select(1), starts()]).toEqual([TIMELINE, [1]]);
    vi.advanceTimersByTime(1);
    const failing = select(1, { background: true });
    passes[1]!.end(TIMELINE, { code: 1 });
    await failing;
    // The failed guess was not kept, so this starts a third pass although no time has gone by.
    void select(1);
    expect(starts()).toEqual([1, 1, 1]);
  });
});

describe('followPerson and scanFaces', () => {
  const click = { t: 1, x: 0.5, y: 0.5, w: 0.1, h: 0.1 };
  const follow = { clicks: [click], from: 0, known: [] };
  const sample = (t: number) => ({ t, x: 0, y: 0, h: 1 });
  const result = {
    version: 1,
    snapped: null,
    samples: [sample(1), sample(2)],
    spans: [[1, 2]],
    stopped: { back: 'lost', fwd: 'end' },
  };

  // Each row spoils one thing in a valid request: an empty token or one with a slash, 1001 clicks,
  // a width of 0, an x above 1, a `from` of 1 with a single click or of 0.5, and a known span that
  // is reversed or missing.
  test.each<[object, string?]>([
    [{}, ''],
    [{}, 'a/b'],
    [{ clicks: Array(1001).fill(click) }],
    [{ clicks: [{ ...click, w: 0 }] }],
    [{ clicks: [{ ...click, x: 1.2 }] }],
    [{ from: 1 }],
    [{ from: 0.5 }],
    [{ known: [[5, 4]] }],
    [{ known: undefined }],
  ])('a bad request starts no engine (%#)', async (change, token = 'abc-1_X') => {
    const { followPerson, asker, passes } = host();
    expect([await followPerson(asker, VIDEO, { ...follow, ...change }, token), passes]).toEqual([null, []]);
  });

  // The first row can be repaired: its samples come back in order of t and without the extra
  // field. In the others a missing field, a reversed span or an unknown stop reason makes the
  // whole answer null.
  test.each<[object, object | null]>([
    [{ samples: [{ ...sample(2), more: 1 }, sample(1)] }, result],
    [{ snapped: undefined }, null],
    [{ spans: [[2, 1]] }, null],
    [{ stopped: { back: 'lost', fwd: 'done' } }, null],
  ])('the result with %j is checked', async (change, expected) => {
    const { followPerson, asker, passes } = host();
    const answer = followPerson(asker, VIDEO, follow, 'f1');
    expect(passes[0]).toMatchObject({ pass: 'follow', runId: 'street-follow-f1', job: { follow } });
    passes[0]!.end({ ...result, ...change });
    expect(await answer).toEqual(expected);
  });

  test('a reload ends what the page before asked for: the next one would wait behind all of it', async () => {
    // The first scan, the follow and the preview each have a lane to start in, and the second scan
    // waits behind the first. That makes three passes for four requests.
    const { scanFaces, followPerson, select, asker, passes, runs, reload } = host();
    const asked = [
      ...['s1', 's2'].map((token) => scanFaces(asker, VIDEO, { end: 9 }, token)),
      followPerson(asker, VIDEO, follow, 'f1'),
      select(1, { run: 'a' }),
    ];
    reload();
    // The waiting scan has no pass yet, so its id is added by hand.
    expect([...runs.cancelled]).toEqual(
      expect.arrayContaining(passes.map(({ runId }) => runId).concat('street-facescan-s2')),
    );
    // Walks a copy, so a scan that wrongly started now would not be ended here and would show in
    // the count.
    for (const pass of [...passes]) pass.end(null, { code: 143 });
    expect([await Promise.all(asked), passes.length]).toEqual([[null, null, null, null], 3]);
  });

  test('scans run one at a time and tell their progress; one cancelled while it waits never starts', async () => {
    const { scanFaces, asker, passes, runs, send } = host();
    const answers = ['s1', 's2'].map((token) => scanFaces(asker, VIDEO, { end: 9 }, token));
    runs.cancelRender('street-facescan-s2');
    const { onEvent, runId, end } = passes[0]!;
    // Both stages report 0.5, yet one progress call is expected below: the probe stage is not
    // passed on to the page.
    for (const stage of ['probe', 'facescan'])
      onEvent({ type: 'stage', runId, stage, pct: 0.5, message: '' });
    // The engine's fps comes back as sampleFps in the answer.
    end({ version: 1, width: 2, height: 1, fps: 4, tracks: [] });
    expect(await Promise.all(answers)).toEqual([
      { version: 1, width: 2, height: 1, sampleFps: 4, tracks: [] },
      null,
    ]);
    expect(send.mock.calls).toEqual([['onStreetProgress', { path: VIDEO, phase: 'faces', pct: 0.5 }]]);
    expect([passes.length, runs.cancelled.size]).toEqual([1, 0]);
  });
});
