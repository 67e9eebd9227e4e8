import { expect, it } from 'vitest';
import { replacedFiles } from '../media/fileVersionOf.ts';
import { imagePathsFromDrop, pathsFromDrop } from './dropPaths.ts';
import { createThumbLoader } from './firstFrames.ts';

it('takes the paths of dropped files, and only pictures where those are asked', () => {
  const files = ['/a.PNG', '', '/b.mp4', '/c.gif'].map((name) => ({ name }) as File);
  const pathOf = ({ name }: File) => name;
  expect(pathsFromDrop(files, pathOf)).toEqual(['/a.PNG', '/b.mp4', '/c.gif']);
  expect(imagePathsFromDrop(files, pathOf)).toEqual(['/a.PNG']);
});

it('asks once for the first frame of each file, also for one that fails', async () => {
  const asked: string[] = [];
  const load = createThumbLoader(async (path) => {
    asked.push(path);
    if (path === '/broken') throw new Error('no picture');
    return `data:${path}`;
  });
  const [a, again, broken] = await Promise.all([load('/a'), load('/a'), load('/broken')]);
  expect([a, again, broken, await load('/broken')]).toEqual(['data:/a', 'data:/a', null, null]);
  expect(asked).toEqual(['/a', '/broken']);
  replacedFiles.notify('/a');
  await load('/a');
  expect(asked).toHaveLength(3);
});
