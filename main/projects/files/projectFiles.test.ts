import { execFileSync } from 'node:child_process';
import {
  existsSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import fc from 'fast-check';
import { expect, test, vi } from 'vitest';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { damaged } from '../../../tests/drivers/records/damagedProjects.ts';
import { draftOf, fileOf } from '../../../tests/drivers/records/projectDrafts.ts';
import { scratchFolder } from '../../../tests/drivers/scratchFolder.ts';
import { createRigFolders } from '../../multicam/rigFolders.ts';
import { createProjectFiles } from './projectFiles.ts';

vi.mock('node:fs/promises', async (original) => {
  const fs = await original<typeof import('node:fs/promises')>();
  return { ...fs, open: vi.fn(fs.open) };
});

function startService() {
  const folder = scratchFolder();
  const at = (name: string) => join(folder, name);
  mkdirSync(at('videos'));
  writeFileSync(at('videos/talk.mp4'), '12345');
  const desk = { owner: 'ann' as string | null, picks: at('Talk.tessary') };
  const recent = { add: vi.fn(), forget: vi.fn() };
  const files = createProjectFiles({
    ...{ appVersion: '1.2.3', documentsFolder: folder, recent, addRecentDocument: vi.fn() },
    multicam: { folders: createRigFolders(at('data')), planRunLive: () => false },
    owner: async () => desk.owner,
    dialogs: { save: async () => desk.picks, open: async () => [desk.picks] },
  });
  const text = (note = '', mode: ProjectMode = 'edit') =>
    JSON.stringify({ ...draftOf(mode, at('videos/talk.mp4')), note });
  const saveAs = async () => {
    const saved = await files.saveAs(null, 'edit', text());
    return saved?.ok ? saved.handle : JSON.stringify(saved);
  };
  const stored = () => JSON.parse(readFileSync(at('Talk.tessary'), 'utf8'));
  return { files, desk, recent, folder, at, text, saveAs, stored };
}

test('a saved project tells where its videos lie and whose it is, and its writes keep their order', async () => {
  const { files, desk, at, text, saveAs, stored, folder } = startService();
  const handle = await saveAs();
  await Promise.all(['first', 'second'].map((note) => files.write(handle, text(note))));
  expect(stored()).toMatchObject({
    app: '1.2.3',
    owner: 'ann',
    note: 'second',
    media: [{ rel: 'videos/talk.mp4', size: 5 }],
  });
  expect(readdirSync(folder).sort()).toEqual(['Talk.tessary', 'videos']);
  expect(await files.open(null)).toMatchObject({
    name: 'Talk',
    ownerMatches: true,
    relPaths: { m1: at('videos/talk.mp4') },
  });
  desk.owner = 'bob';
  expect(await files.open(null)).toMatchObject({ ok: true, ownerMatches: false });
});

type Service = ReturnType<typeof startService>;

test.each<[string, (service: Service) => unknown, string]>([
  ['was deleted', ({ at }) => rmSync(at('Talk.tessary')), 'gone'],
  ['was replaced by something else', ({ at }) => writeFileSync(at('Talk.tessary'), 'notes'), 'not-a-project'],
  ['has been saved anew', ({ saveAs }) => saveAs(), 'gone'],
  ["isn't the signed-in account's", ({ desk }) => Object.assign(desk, { owner: 'bob' }), 'account-changed'],
])('a file that %s is left alone', async (_, harm, reason) => {
  const service = startService();
  const handle = await service.saveAs();
  await harm(service);
  const onDisk = () =>
    existsSync(service.at('Talk.tessary')) && readFileSync(service.at('Talk.tessary'), 'utf8');
  const before = onDisk();
  expect(await service.files.write(handle, service.text('later'))).toEqual({ ok: false, reason });
  expect(onDisk()).toBe(before);
});

test('a version that another computer put in the place of the project is kept beside it', async () => {
  const { files, at, text, saveAs, stored } = startService();
  const handle = await saveAs();
  // The very same file, written anew by a synced folder.
  writeFileSync(at('Talk.tessary'), readFileSync(at('Talk.tessary')));
  expect(await files.write(handle, text('mine'))).toEqual({ ok: true });
  writeFileSync(at('Talk.tessary'), JSON.stringify({ ...stored(), note: 'theirs' }));
  // The first "open" looks at what stands there.
  const really = vi.mocked(open).getMockImplementation()!;
  vi.mocked(open).mockImplementationOnce(really).mockRejectedValueOnce(new Error('ENOSPC'));
  expect(await files.write(handle, text('later'))).toEqual({ ok: false, reason: 'disk-full' });
  expect(await files.write(handle, text('later'))).toEqual({ ok: true, keptAside: 'Talk (2).tessary' });
  expect([stored().note, JSON.parse(readFileSync(at('Talk (2).tessary'), 'utf8')).note]).toEqual([
    'later',
    'theirs',
  ]);
  expect(await files.write(handle, text('last'))).toEqual({ ok: true });
});

test("a write keeps the owner while nobody is signed in, keeps a link a link, and takes no other mode's work", async () => {
  const { files, desk, at, text, saveAs, stored } = startService();
  await saveAs();
  symlinkSync(at('Talk.tessary'), at('link.tessary'));
  const opened = await files.openPath(at('link.tessary'));
  const handle = opened.ok && opened.handle;
  desk.owner = null;
  expect(await files.write(handle, text('through'))).toEqual({ ok: true });
  expect([stored().owner, stored().note, lstatSync(at('link.tessary')).isSymbolicLink()]).toEqual([
    'ann',
    'through',
    true,
  ]);
  expect(await files.write(handle, text('', 'bulk'))).toEqual({ ok: false, reason: 'invalid' });
});

test('a name as long as the disk takes can be saved', async () => {
  const { desk, at, folder, saveAs, files, text } = startService();
  const name = `${'長'.repeat(82)}.tessary`;
  desk.picks = at(name);
  expect(await files.write(await saveAs(), text('later'))).toEqual({ ok: true });
  expect(readdirSync(folder).sort()).toEqual(['videos', name]);
});

test('a name typed without its extension replaces nothing but a project', async () => {
  const { desk, at, saveAs } = startService();
  writeFileSync(at('notes.tessary'), 'notes');
  desk.picks = at('notes');
  expect(await saveAs()).toContain('not-a-project');
});

test.runIf(process.platform !== 'win32')('a pipe that is called a project keeps nobody waiting', async () => {
  const { files, at } = startService();
  execFileSync('mkfifo', [at('pipe.tessary')]);
  expect(await files.openPath(at('pipe.tessary'))).toEqual({ ok: false, reason: 'unreadable' });
});

test('a missing project leaves the recent list, unless its whole folder is missing', async () => {
  const { files, recent, at } = startService();
  for (const name of ['gone.tessary', 'unplugged/a.tessary'])
    expect(await files.openPath(at(name))).toEqual({ ok: false, reason: 'not-found' });
  expect(recent.forget.mock.calls).toEqual([[at('gone.tessary')]]);
});

test('only 500 videos are looked at, and none on a host that the user has not picked', async () => {
  const { files, desk, at } = startService();
  const video = at('videos/talk.mp4');
  const exists = async (...paths: string[]) => (await files.mediaStat(paths)).map((stat) => stat.exists);
  expect((await exists(...Array<string>(600).fill(video))).lastIndexOf(true)).toBe(499);
  // Two slashes name a network host; here they lead to the same file.
  expect(await exists(`/${video}`, '/etc/passwd')).toEqual([false, false]);
  desk.picks = `/${video}`;
  await files.locate(null, 'talk.mp4');
  expect(await exists(`/${video}`)).toEqual([true]);
});

test.each(['edit', 'clips', 'multicam'] as const)(
  'a damaged %s project is refused, or opens and saves again',
  async (mode) => {
    const { files, at } = startService();
    const property = fc.asyncProperty(damaged(fileOf(mode)), async (text) => {
      writeFileSync(at('bad.tessary'), text);
      const opened = await files.openPath(at('bad.tessary'));
      if (!opened.ok)
        expect(opened.reason).toMatch(/^(malformed|not-a-project|newer-version|newer-section)$/);
      else
        expect(await files.write(opened.handle, JSON.stringify(opened.project))).toMatchObject({ ok: true });
    });
    await fc.assert(property, { numRuns: 200, seed: 1 });
  },
);
