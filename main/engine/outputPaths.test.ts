import { expect, it } from 'vitest';
import { partPathFor } from '../../shared/job/outputPaths.ts';
import { cancelledRenderParts } from './outputPaths.ts';

it.each([
  ['/out/clip.mp4', false, '/out/clip.part.mp4'],
  ['/out/my.clip.mov', false, '/out/my.clip.part.mov'],
  ['/out/clip', false, '/out/clip.part'],
  ['/out/.mp4', false, '/out/.mp4.part'],
  ['/out.d/clip', false, '/out.d/clip.part'],
  [`/out/${'長'.repeat(83)}.mp4`, false, `/out/${'長'.repeat(82)}.part.mp4`],
  ['C:\\out\\clip.mp4', true, 'C:\\out\\clip.part.mp4'],
])('%s is written as a part first', (destination, windows, part) => {
  expect(partPathFor(destination, windows)).toBe(part);
});

it('names what a cancelled render may leave, never through a relative path', () => {
  const job = { input: '/in/talk.final.mov', outputDir: '/out', outputPath: null };
  expect(cancelledRenderParts(job)).toEqual(['/out/talk.final.part.mp4']);
  expect(cancelledRenderParts({ ...job, outputPath: 'clip.mp4' })).toEqual([]);
});
