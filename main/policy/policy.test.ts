/*
 * Tries the job checks, the report of a refusal and the remembered folders against real files and
 * links in a temporary folder. The files are made while the module loads, before the first test,
 * and afterAll removes them together. The render table starts from one job that passes and changes
 * a little of it in each row, so the expected refusal can be traced to that change.
 */
import { linkSync, mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, it, vi } from 'vitest';
import { checkClipsJob, checkRenderJob, type JobPolicy } from './jobPolicy.ts';
import { createOutputRoots } from './outputRoots.ts';
import { refuseJob } from './refuseJob.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-policy-'));
const at = (name: string) => join(folder, name);
afterAll(() => rmSync(folder, { recursive: true }));

// out/done.part.mp4 is there from the start, so the job that passes also shows that an existing
// file with a video ending may be written over.
for (const name of [
  'take.mp4',
  'logo.png',
  'logo.gif',
  'song.MP3',
  'song.txt',
  'out/done.part.mp4',
  'out/notes.txt',
]) {
  // Has to precede the writing of the files inside it; with `recursive`, repeating it for each
  // name is no error.
  mkdirSync(at('out'), { recursive: true });
  writeFileSync(at(name), '');
}
mkdirSync(at('folder.mp3'));
// Three paths whose text doesn't tell where they lead: a second name of the video, a link from
// inside the root back to its parent, and a link at a half-made video's name whose target doesn't
// exist.
linkSync(at('take.mp4'), at('out/link.mp4'));
symlinkSync(folder, at('out/up'));
symlinkSync(at('new.mp4'), at('out/trap.part.mp4'));

/**
 * Only `out` is a root, so the temporary folder around it already counts as outside.
 */
const policy: JobPolicy = {
  outputRoots: () => [at('out')],
  isAllowedApiUrl: (url) => url === 'http://localhost:3000',
};
const api = { baseUrl: 'http://localhost:3000', sessionToken: '', jobId: 'j' };
/**
 * The video lies outside the root, which is fine for a file that is only read. With an empty
 * outputDir the destination comes from outputPath alone.
 */
const job = { input: at('take.mp4'), api, outputDir: '', outputPath: at('out/done.mp4') };
const overwrites = 'That would replace the video being exported. Choose another name for the exported file.';

describe('a render job', () => {
  it.each<[string, object | string, string | null]>([
    ['with a destination inside a root', {}, null],
    [
      'with music, a watermark and no reveal picture',
      { music: { track: at('song.MP3') }, watermark: { png: at('logo.png') }, imageReveal: { png: null } },
      null,
    ],
    ['that is no record', 'job', 'malformed render job'],
    ['whose video is gone', { input: at('gone.mp4') }, 'that video file is no longer readable'],
    [
      'with one more input gone',
      { inputs: [at('take.mp4'), '-y'] },
      'one of those video files is no longer readable',
    ],
    ['without an api block', { api: null }, 'job is missing its api block'],
    [
      'for another backend',
      { api: { ...api, baseUrl: 'https://elsewhere' } },
      'job names a backend this build is not allowed to talk to',
    ],
    ['without a session credential', { api: { baseUrl: api.baseUrl } }, 'job is missing its api block'],
    ['with a GIF to reveal', { imageReveal: { png: at('logo.gif') } }, 'that image is no longer readable'],
    [
      'with a music track that is gone',
      { music: { track: at('gone.mp3') } },
      'that music track is no longer readable',
    ],
    ['with a text as music', { music: { track: at('song.txt') } }, 'that music track is no longer readable'],
    [
      'with a folder as music',
      { music: { track: at('folder.mp3') } },
      'that music track is no longer readable',
    ],
    ['with an option as music', { music: { track: '-f' } }, 'that music track is no longer readable'],
    ['without an output folder', { outputDir: undefined }, 'malformed render job'],
    [
      'with a folder outside the roots',
      { outputDir: at('outer') },
      "that destination folder is outside the app's output locations",
    ],
    [
      'with a file outside the roots',
      { outputPath: at('out/../a.mp4') },
      "that destination is outside the app's output locations",
    ],
    [
      'without any destination',
      { outputPath: null },
      "that destination is outside the app's output locations",
    ],
    [
      'through a link out of its root',
      { outputPath: at('out/up/new/a.mp4') },
      "that destination is outside the app's output locations",
    ],
    [
      'whose half-made video would go through a link',
      { outputPath: at('out/trap.mp4') },
      "that destination is outside the app's output locations",
    ],
    [
      'over a file that is no video',
      { outputPath: at('out/notes.txt') },
      "That would replace a file that isn't a video. Choose another name for the exported file.",
    ],
    ['whose half-made video would be its source', { input: at('out/done.part.mp4') }, overwrites],
    ['over a hard link of its own video', { outputPath: at('out/link.mp4') }, overwrites],
    [
      'into the folder of its own video',
      { input: at('out/link.mp4'), outputDir: at('out'), outputPath: null },
      overwrites,
    ],
  ])('%s', (_, change, refusal) => {
    // A string has to replace the job as a whole: spread into it, 'job' would merely add the keys
    // 0, 1 and 2 to a job that passes.
    expect(checkRenderJob(typeof change === 'string' ? change : { ...job, ...change }, policy)).toBe(refusal);
  });
});

it('checks a clips job the same way', () => {
  expect(checkClipsJob({ input: at('take.mp4'), api }, policy)).toBeNull();
  expect(checkClipsJob([], policy)).toBe('malformed analysis job');
  expect(checkClipsJob({ input: '', api }, policy)).toBe('that video file is no longer readable');
});

it('tells a refusal only after the request has answered', async () => {
  const send = vi.fn();
  expect(refuseJob(send, 'run-1', 'malformed render job')).toBe('run-1');
  // Lets pending promise callbacks run without leaving the current turn, so a refusal sent from a
  // microtask would be noticed by the next line.
  await Promise.resolve();
  expect(send).not.toHaveBeenCalled();
  // Immediates run in the order in which they were queued, so this one fires after the one that
  // refuseJob has queued.
  await new Promise((resolve) => setImmediate(resolve));
  expect(send).toHaveBeenCalledWith({
    type: 'error',
    runId: 'run-1',
    stage: 'spawn',
    message: 'malformed render job (LMX-ENGINE-3001)',
  });
});

it('remembers the last 50 chosen folders, each once', () => {
  const file = at('output-roots.json');
  const stored = () => JSON.parse(readFileSync(file, 'utf8'));
  const roots = createOutputRoots(file, ['/fixed']);
  // The 51st folder pushes out the oldest, so /chosen/1 goes and /chosen/2 becomes the first.
  for (let i = 1; i <= 51; i++) roots.remember(`/chosen/${i}/a.mp4`);
  // Neither this fixed folder nor the known /chosen/3 may be added again. Either one would push
  // out /chosen/2, which the check of the first entry would show.
  roots.remember('/fixed/a.mp4');
  roots.remember('/chosen/3/b.mp4');
  expect(stored()).toHaveLength(50);
  expect(stored()[0]).toBe('/chosen/2');
  expect(createOutputRoots(file, ['/fixed']).roots().slice(0, 2)).toEqual(['/fixed', '/chosen/2']);
  // The list is read once and then kept in memory, so only a newly created object sees the changed
  // file. JSON that isn't an array counts as no remembered folders.
  writeFileSync(file, '{"not":"a list"}');
  expect(createOutputRoots(file, ['/fixed']).roots()).toEqual(['/fixed']);
});
