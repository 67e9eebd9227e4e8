/*
 * Searches recordings with known sentences for clips and checks both what is found and what is
 * paid. The first test calls the search directly and reads its events, its ledger and the analysis
 * file named by the done event. The other two click through the export window and read the record
 * saved for the recording. Each test opens its own app with `await using`, so it is disposed of
 * even when an expectation fails.
 */
import { statSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { ClipsAnalysis, ClipsAnalyzeJob } from '../../shared/records/renderJob.ts';
import { makeNumberedVideo } from '../drivers/numberedVideo.ts';
import { saidWords } from '../drivers/records/saidWords.ts';
import { planOf, saveShoot, signatureOf } from '../drivers/records/savedShoot.ts';
import { openRecording, savedRecord } from '../drivers/window/clipsWindow.ts';
import { click, texts } from '../drivers/window/editorWindow.ts';
import { MAIN_BUTTON, openExportWindow } from '../drivers/window/exportWindow.ts';
import { dropRig } from '../drivers/window/mixerWindow.ts';
import { openPaidRuns } from '../drivers/window/paidRuns.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

/**
 * The order matters: the tests expect the first sentence as a title, cut a range inside the third
 * and start another at the fourth, so `speech[2]` and `speech[3]` must stay in step with this
 * list.
 */
const TALK = [
  'What was the biggest mistake you ever made?',
  'I hired forty people in three months.',
  'By the end of the year, we had lost two million dollars.',
  'Nobody knew what to do on Monday morning.',
];

test('the page finds clips in one range and then in another: words and moments arrive while it works, each run is paid once', async () => {
  const { path, speech } = await spokenFootage({ width: 320, height: 180, frameRate: 10, sentences: TALK });
  // Other tests keep the machine busy: at its usual low priority the engine would wait for all of them.
  await using runs = await openPaidRuns({ LUMVEX_PERF_MODE: 'max' });
  // Runs one search to its end and hands back its analysis. The event check, the payment check and
  // the reading of the result file thus apply to both ranges below.
  const find = async (change: Partial<ClipsAnalyzeJob>): Promise<ClipsAnalysis> => {
    const run = await runs.findClips({ input: path, ...change });
    await run.reaches('done');
    const events = await run.events();
    // A Set keeps the order of first appearance, so this checks that the first words come before
    // the first partial result, however often each type repeats.
    expect([...new Set(events.map(({ type }) => type))]).toEqual(['stage', 'words', 'partial', 'done']);
    await expect.poll(run.ledger).toBe('reserved: settled');
    const [file = ''] = events.flatMap((event) => (event.type === 'done' ? event.outputs : []));
    return runs.app().page.evaluate((result) => window.lumvex.clipsReadAnalysis(result), file);
  };
  // The start of the fourth sentence, so the second range holds nothing of the first three.
  const border = speech[3]!.start;

  // The range ends within "dollars", and a clip must not.
  const first = await find({ region: { start: 0, end: speech[2]!.end - 0.3 } });
  expect(first.highlights).toMatchObject([{ title: TALK[0] }]);
  expect(first.words.at(-1)!.text).toBe('dollars.');
  // The range stopped 0.3 s before the sentence did, so an end after the last word shows that the
  // clip was allowed past the range.
  expect(first.highlights[0]!.end).toBeGreaterThan(first.words.at(-1)!.end);
  // The paid transcript comes along, and knows nothing of the new range.
  const second = await find({ region: { start: border, end: 99 }, words: first.words });
  expect(second.highlights).toMatchObject([{ title: expect.stringContaining('Monday morning') }]);
  // The words handed in must come back first, in order and with unchanged times; the second run
  // adds only a speaker and its confidence to them. Newly heard words may follow, hence the slice.
  expect(second.words.slice(0, first.words.length)).toEqual(
    first.words.map((word) => ({ ...word, speaker: 0, speakerConf: expect.any(Number) })),
  );
  expect(second.parts).toEqual([0]);

  const download = join(runs.folder, 'download.mp4');
  // With faststart the index stands at the front, so the halved file still opens and promises six
  // seconds. With the index at the end, the cut would remove it and test an unreadable file
  // instead.
  makeNumberedVideo(download, { sec: 6, options: ['-movflags', '+faststart'] });
  truncateSync(download, Math.floor(statSync(download).size / 2));
  const half = await runs.findClips({ input: download });
  await half.reaches('done');
  expect(await half.endings()).toMatchObject([
    { type: 'error', message: expect.stringContaining('breaks off before the end of this recording') },
  ]);
  await expect.poll(half.ledger, { timeout: 60_000 }).toBe('reserved, refunded: refunded');
});

test('a search whose page died puts its clips into the recording, and says so', async () => {
  const { path } = await spokenFootage({ width: 320, height: 180, frameRate: 10, sentences: TALK });
  await using desk = await openExportWindow();
  const { page } = desk.app();
  await click(page, 'Clips');
  await openRecording(desk.app(), path);
  // Not awaited yet: the listener has to be in place before the click that starts the search. It
  // is awaited before the reload, which would otherwise destroy the page context it runs in.
  const begins = page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        // Progress of other work arrives on the same channel, so only ids with the prefix of a run
        // count.
        window.lumvex.onProgress(({ runId }) => runId.startsWith('run-') && resolve());
      }),
  );
  await (await page.waitForSelector(`${MAIN_BUTTON}[data-kind=go]`))!.click();
  await begins;
  await page.reload();
  await page.waitForSelector('[role=status] ::-p-text(The search you started earlier has finished)', {
    timeout: 0,
  });
  // A single entry shows that the reload did not start and charge a second search.
  expect(desk.ledger()).toEqual(['reserved: settled']);
  expect((await savedRecord(desk.app())).highlights).toMatchObject([{ title: TALK[0] }]);
  await openRecording(desk.app(), path);
  expect((await texts(page, '[data-card]')).join()).toContain(TALK[0]);
});

test('an episode from Multi-cam is searched sentence by sentence', async () => {
  await using desk = await openExportWindow();
  // Without pauses, so that only the marks tell where a sentence ends.
  const text = `We talked about the weather, which is what everybody does. ${TALK.join(' ')}`;
  const words = saidWords(text, { pauseSec: 0 });
  // Rounded up so that the videos last at least as long as the final word.
  const end = Math.ceil(words.at(-1)!.end);
  const rig = ['wide.mp4', 'guest.mp4'].map((name) => [desk.at(name)]);
  for (const [path] of rig) makeNumberedVideo(path!, { sec: end });
  // Both cameras start at zero and last the whole time, so no part of the conversation lacks a
  // picture.
  const cameras = planOf(rig, signatureOf).cameras.map((camera) => ({
    ...camera,
    offsetSec: 0,
    durationSec: end,
  }));
  const shots = [{ start: 0, end, camera: 0, reason: 'auto' as const }];
  // Has to be saved before the rig is dropped: the numbered videos contain no speech, so the
  // sentences can only come from these words.
  saveShoot(rig, desk.app().userData, { cameras, masterSpan: { start: 0, end }, shots, words });

  const { page } = desk.app();
  await dropRig(desk, rig);
  await (await page.waitForSelector(`${MAIN_BUTTON}::-p-text(Make clips from this)`))!.click();
  await page.waitForSelector('[data-monitor]', { timeout: 0 });
  await (await page.waitForSelector(`${MAIN_BUTTON}[data-kind=go]`))!.click();
  await page.waitForSelector('[data-card]', { timeout: 0 });
  // The clip has to open with the question, not with the remark about the weather that runs into
  // it without a pause.
  expect((await savedRecord(desk.app())).highlights).toMatchObject([{ title: TALK[0] }]);
});
