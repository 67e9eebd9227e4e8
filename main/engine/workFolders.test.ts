import { existsSync, mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import {
  ANALYSIS_FILE,
  existingMulticamWorkdir,
  findMulticamWorkdir,
  multicamSub,
  workdirFrom,
} from './multicamFolders.ts';
import { claimWorkFolder, removeDeadJobFiles, sweepEngineWorkdirs } from './workFolders.ts';

let root: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'tessary-folders-'));
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

const folder = (name: string, hoursOld = 0): string => {
  const path = join(root, name);
  mkdirSync(path, { recursive: true });
  const time = Date.now() / 1000 - hoursOld * 3600;
  utimesSync(path, time, time);
  return path;
};

it('sweeps old engine folders and nothing else', async () => {
  const old = folder('lumvex-a', 25);
  const kept = [folder('lumvex-b', 23), folder('other', 25)];
  const reused = folder('lumvex-c', 30);
  claimWorkFolder(reused);
  expect(await sweepEngineWorkdirs(root)).toBe(1);
  expect(existsSync(old)).toBe(false);
  expect([...kept, reused].every(existsSync)).toBe(true);
});

it('removes the job files of hosts that are gone', async () => {
  const [dead, mine] = [folder('lumvex-dead'), folder('lumvex-mine')];
  for (const path of [dead, mine]) {
    claimWorkFolder(path);
    writeFileSync(join(path, 'job.json'), '{}');
  }
  writeFileSync(join(dead, '.host'), '4194304999');
  expect(await removeDeadJobFiles(root)).toBe(1);
  expect(existsSync(join(mine, 'job.json'))).toBe(true);
});

it.each([
  ['an unreadable external folder may hold work', null, [], 'ext'],
  ['only the external one holds work', ['a'], [], 'ext'],
  ['only the internal one holds work', [], ['a'], 'int'],
  ['neither', [], [], null],
  ['only the internal one is analysed', ['a'], [ANALYSIS_FILE], 'int'],
  ['both analysed at the same time', [ANALYSIS_FILE], [ANALYSIS_FILE], 'ext'],
])('chooses between two copies: %s', (_name, external, internal, chosen) => {
  expect(workdirFrom('ext', 'int', external, internal, () => 1)).toBe(chosen);
});

it('finds a rig’s folder also under its older name', async () => {
  const rig = ['/b.mp4', '/a.mp4'];
  expect(findMulticamWorkdir(rig, root)).toBeNull();
  const older = folder(multicamSub(rig));
  writeFileSync(join(older, ANALYSIS_FILE), '{}');
  expect(findMulticamWorkdir(rig, root)).toBe(older);
  expect(await existingMulticamWorkdir(rig, root)).toBe(older);
  expect(findMulticamWorkdir([...rig].sort(), root)).toBeNull();
});
