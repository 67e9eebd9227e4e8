/*
 * Breaks exports on purpose and checks what the user is told and what is left on disk. Some
 * failures come while the video is made, by a cancel or by a source that changes between the two
 * passes; others must be refused by the first pass. Outputs go to a subfolder of their own, so an
 * empty listing there proves that no partial video stayed.
 */
import {
  copyFileSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { RenderJob } from '../../shared/records/renderJob.ts';
import { makeNumberedVideo } from '../../tests/drivers/numberedVideo.ts';
import { exportPasses } from '../../tests/drivers/passes/exportPasses.ts';
import { shootPasses } from '../../tests/drivers/passes/shootPasses.ts';
import { renderJobOf } from '../../tests/drivers/records/renderJobOf.ts';

/**
 * The random suffix also makes the folder name a mark by which this run's processes can be told
 * from others.
 */
const folder = mkdtempSync(join(tmpdir(), 'failing-'));
const source = join(folder, 'talk.mkv');
beforeAll(() => makeNumberedVideo(source, { sec: 6 }));
afterAll(() => rmSync(folder, { recursive: true }));

const job = (input: string, change: Partial<RenderJob> = {}): RenderJob =>
  renderJobOf({
    ...{ input, outputPath: join(folder, 'out/video.mp4'), resolution: '720p', tighten: 'off' },
    words: [{ text: 'Hello', start: 0, end: 0.5 }],
    ...change,
  });

/** Whoever ffmpeg works for here leaves its folder's name on the command line. */
const ffmpegsHere = (): string[] =>
  readdirSync('/proc').filter((pid) => {
    // A process can end between the listing and the read, which then throws. Such a process counts
    // as gone.
    try {
      return /^\d+$/.test(pid) && readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes(folder);
    } catch {
      return false;
    }
  });

test('a cancelled export stops its children and leaves no file behind', async () => {
  const cancel = new AbortController();
  const running = exportPasses(job(source), {
    signal: cancel.signal,
    // Waits until the second pass is well under way, since a cancel during planning would have no
    // encoders to stop.
    onStage: (stage, pct) => {
      if (stage === 'composite' && pct > 0.9) cancel.abort(new Error('cancelled'));
    },
  });
  await expect(running).rejects.toThrow('cancelled');
  // Reading the listing also needs the folder to exist, so it is the video that is missing, not
  // its folder.
  expect(readdirSync(join(folder, 'out'))).toEqual([]);
  expect(ffmpegsHere()).toEqual([]);
});

test('a source that is taken away or ends early fails with one clear sentence and no half video', async () => {
  const lost = join(folder, 'lost.mkv');
  copyFileSync(source, lost);
  // `between` runs after the first pass, so the plan is made from a whole file that the second
  // pass then misses.
  const taken = exportPasses(job(lost), { between: () => rmSync(lost) });
  await expect(taken).rejects.toThrow(`"lost.mkv" can't be read any more. Is the file still there?`);

  const torn = join(folder, 'torn.mkv');
  copyFileSync(source, torn);
  const half = exportPasses(job(torn), {
    between: () => truncateSync(torn, Math.floor(readFileSync(torn).length / 2)),
  });
  await expect(half).rejects.toThrow('its source may be damaged');

  const download = join(folder, 'download.mp4');
  // With faststart the index stands at the front, so half a file still opens and announces all 6
  // seconds. The damage shows when the missing part is read, which the trim at 5 s does.
  makeNumberedVideo(download, { sec: 6, options: ['-movflags', '+faststart'] });
  truncateSync(download, Math.floor(readFileSync(download).length / 2));
  const behind = exportPasses(job(download, { trim: { start: 5, end: 5.5 } }));
  await expect(behind).rejects.toThrow('its source may be damaged');
  const tightened = exportPasses(job(download, { tighten: 'tight' }));
  await expect(tightened).rejects.toThrow('its source may be damaged');
  // A shoot with the same torn file must name it, although its other source is whole.
  const shoot = shootPasses([[source], [download]], join(folder, 'shoot'));
  await expect(shoot.run('all')).rejects.toThrow('"download.mp4" breaks off before its end');
  expect(readdirSync(join(folder, 'out'))).toEqual([]);
});

// One text file serves three cases: as a video, as music and as a folder to save in. The cut from
// 0 to 10 s outlasts the 6 s source, so nothing remains.
test.each([
  ['no video', { input: 'notes.txt' }, /"notes.txt" has no readable video/],
  [
    'no music',
    { music: { track: join(folder, 'notes.txt'), volume: 0.1 } },
    /"notes.txt" has no sound to play/,
  ],
  ['nothing left', { cutSpans: [{ start: 0, end: 10 }] }, /Nothing is left to export/],
  ['no place to save', { outputPath: 'notes.txt/video.mp4' }, /can't be saved in .* Choose another folder/],
])(
  '%s is told before any work',
  async (_, { input, outputPath, ...change }: Partial<RenderJob>, sentence) => {
    writeFileSync(join(folder, 'notes.txt'), 'Not a video.');
    const asked = job(input ? join(folder, input) : source, change);
    // Set apart from `change` because the table gives a relative path, which must first be placed
    // in the temporary folder.
    const saved = outputPath ? { ...asked, outputPath: join(folder, outputPath) } : asked;
    // Reaching the second pass throws another message than the awaited sentence, so a refusal that
    // comes too late fails the test.
    const between = () => expect.unreachable('The first pass went through.');
    await expect(exportPasses(saved, { between })).rejects.toThrow(sentence);
  },
);
