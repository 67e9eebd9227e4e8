/*
 * Tests the life of the engine's work folders on a real disk: sweeping by age, clearing up after
 * hosts that are gone, choosing between copies of a rig's folder, and keeping folders and job
 * files private. Each test gets a fresh root that is removed afterwards. Age is imitated by
 * setting a folder's modification time, and a dead host by writing an impossible process id into
 * its owner file.
 */
import {
  chmodSync,
  existsSync,
  linkSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { copyFile, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ANALYSIS_FILE } from '../../shared/multicam/workFiles.ts';
import { copyClaimed } from './claimedCopy.ts';
import { clearDeadRuns } from './clearDeadRuns.ts';
import { writeJobFile } from './jobFiles.ts';
import { existingMulticamWorkdir, findMulticamWorkdir, multicamSub, workdirFrom } from './multicamFolders.ts';
import { claimWorkFolder, privateFolder, sweepEngineWorkdirs } from './workFolders.ts';

// Keeps the real functions but wraps them, so that a test can replace a single call of stat or
// copyFile.
vi.mock('node:fs/promises', { spy: true });

let root: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'tessary-folders-'));
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

const folder = (name: string, hoursOld = 0): string => {
  const path = join(root, name);
  mkdirSync(path, { recursive: true });
  // utimes takes seconds: 25 hours are 90 000 s back. Anything created in the folder later makes
  // it look fresh again.
  const time = Date.now() / 1000 - hoursOld * 3600;
  utimesSync(path, time, time);
  return path;
};

// The limit is 24 hours, so 25 goes and 23 stays; "other" lacks the prefix. The folder of 30 hours
// survives because claiming it renews its time.
it('sweeps old engine folders and nothing else', async () => {
  const old = folder('lumvex-a', 25);
  const kept = [folder('lumvex-b', 23), folder('other', 25)];
  const reused = folder('lumvex-c', 30);
  claimWorkFolder(reused);
  expect(await sweepEngineWorkdirs(root)).toBe(1);
  expect(existsSync(old)).toBe(false);
  expect([...kept, reused].every(existsSync)).toBe(true);
});

it('spares an old folder that a run takes up while the sweep looks at it', async () => {
  const reused = folder('lumvex-clips-a', 25);
  const old = statSync(reused);
  // Claims the folder between the sweep's two checks: the first still sees the old time, and only
  // the second, made on the disk itself, can spare it.
  vi.mocked(stat).mockImplementationOnce(async () => {
    claimWorkFolder(reused);
    return old;
  });
  expect(await sweepEngineWorkdirs(root)).toBe(0);
  expect(existsSync(reused)).toBe(true);
});

it('ends the runs of hosts that are gone, and no others', async () => {
  const out = folder('out');
  for (const name of ['lumvex-dead', 'lumvex-clips-dead', 'lumvex-live']) {
    const path = folder(name);
    const job = { api: { jobId: name }, outputPath: join(out, `${name}.mp4`) };
    claimWorkFolder(path);
    writeFileSync(join(path, 'job.json'), JSON.stringify(job));
    // 2 ** 30 is above the process ids that macOS and Linux give out. The live folder keeps this
    // test's own id from the claim.
    if (name.endsWith('dead')) writeFileSync(join(path, '.host'), String(2 ** 30));
    if (!name.includes('clips')) writeFileSync(join(out, `${name}.part.mp4`), 'half');
  }
  const handedBack: string[] = [];
  await clearDeadRuns(({ jobId }) => handedBack.push(jobId), root);
  expect(handedBack.sort()).toEqual(['lumvex-clips-dead', 'lumvex-dead']);
  await expect.poll(() => existsSync(join(out, 'lumvex-dead.part.mp4'))).toBe(false);
  // The dead run's plain folder is gone altogether, while its clips folder stays and loses only
  // the job file.
  expect(readdirSync(root, { recursive: true }).sort()).toEqual([
    ...['lumvex-clips-dead', 'lumvex-clips-dead/.host'],
    ...['lumvex-live', 'lumvex-live/.host', 'lumvex-live/job.json'],
    ...['out', 'out/lumvex-live.part.mp4'],
  ]);
});

it('removes the half copy of a host that is gone, but no file that somebody has put there since', async () => {
  // Makes tmpdir() answer the test's root, where the claims of the copies are then found.
  vi.stubEnv('TMPDIR', root);
  const copyBegun = (agoMs: number, name: string) => {
    // Only the next reading of the clock is set back, so the copy seems to have begun agoMs before
    // the file below is written.
    vi.spyOn(Date, 'now').mockReturnValueOnce(Date.now() - agoMs);
    // A copy that never finishes, as when its host dies halfway.
    vi.mocked(copyFile).mockReturnValueOnce(new Promise(() => {}));
    void copyClaimed('/episode.mp4', join(root, name));
    writeFileSync(join(root, name), 'half');
  };
  copyBegun(0, 'half.part');
  // Here the file is a minute younger than the copy's start, so it counts as somebody else's and
  // has to stay.
  copyBegun(60_000, 'other.part');
  for (const name of readdirSync(root).filter((one) => one.startsWith('lumvex-')))
    writeFileSync(join(root, name, '.host'), String(2 ** 30));
  await clearDeadRuns(() => {}, root);
  await expect.poll(() => readdirSync(root)).toEqual(['other.part']);
  vi.unstubAllEnvs();
});

it.each([
  ['an unreadable external folder may hold work', null, [], 'ext'],
  ['only the external one holds work', ['a'], [], 'ext'],
  ['only the internal one holds work', [], ['a'], 'int'],
  ['neither', [], [], null],
  ['only the internal one is analysed', ['a'], [ANALYSIS_FILE], 'int'],
  ['both analysed at the same time', [ANALYSIS_FILE], [ANALYSIS_FILE], 'ext'],
])('chooses between two copies: %s', (_name, external, internal, chosen) => {
  // Both copies get the same time, so the last case is a tie, which the external one wins.
  expect(workdirFrom('ext', 'int', external, internal, () => 1)).toBe(chosen);
});

it('finds a rig’s folder also under its older name', async () => {
  const rig = ['/b.mp4', '/a.mp4'];
  expect(findMulticamWorkdir(rig, root)).toBeNull();
  const older = folder(multicamSub(rig));
  writeFileSync(join(older, ANALYSIS_FILE), '{}');
  expect(findMulticamWorkdir(rig, root)).toBe(older);
  expect(await existingMulticamWorkdir(rig, root)).toBe(older);
  // The older name depends on the order of the files: the same rig, sorted, doesn't lead to this
  // folder.
  expect(findMulticamWorkdir([...rig].sort(), root)).toBeNull();
});

it('works only in a folder that nobody else could have prepared', () => {
  const [own, open, link] = [join(root, 'own'), folder('open'), join(root, 'link')];
  expect([privateFolder(own), privateFolder(own)]).toEqual([own, own]);
  chmodSync(open, 0o777);
  symlinkSync(own, link);
  // The first is open to others; the second is a link, refused although the folder it points to is
  // private.
  for (const prepared of [open, link]) {
    const used = privateFolder(prepared);
    expect(used).not.toBe(prepared);
    expect(statSync(used).mode & 0o777).toBe(0o700);
  }
});

it('never writes a credential into a file that has a second name', () => {
  const [spy, job] = [join(root, 'spy'), join(root, 'job.json')];
  writeFileSync(spy, '');
  // Both names now share one file. Writing in place would show the secret under the other name
  // too, so the job must become a new file.
  linkSync(spy, job);
  writeJobFile(job, 'secret');
  expect([spy, job].map((path) => readFileSync(path, 'utf8'))).toEqual(['', 'secret']);
});
