/*
 * Drives the host's handlers from a page bridge, with strings passed between the two in place of a
 * browser. Files are real and lie in a temporary folder, while dialogs and system calls are mocks.
 * The tests share one page, one set of services and one folder, so their order matters: recorded
 * folders, mock calls and run numbers carry over from one to the next.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, it, vi } from 'vitest';
import { createPageBridge } from '../../bridge/pageBridge.ts';
import type { DesktopApp, DesktopWindow } from '../../desktop/types.ts';
import { createOutputRoots } from '../policy/outputRoots.ts';
import { createServices } from '../start/createServices.ts';
import { createMenuForPage } from '../start/menuForPage.ts';
import { createHostBridge } from './hostBridge.ts';
import { registerIpc } from './registerIpc.ts';
import type { HostServices } from './services.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-requests-'));
const at = (name: string) => join(folder, name);
/**
 * The parent folder must exist already. The full path is returned, so a call can stand directly
 * inside an expectation.
 */
const write = (name: string, text = '') => {
  writeFileSync(at(name), text);
  return at(name);
};
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * By default the user cancels: no files from `open`, null from `save`. A test that wants a choice
 * queues it for one call with mockResolvedValueOnce.
 */
const dialogs = { open: vi.fn(async () => [] as string[]), save: vi.fn(async () => null as string | null) };
const system = {
  openExternal: vi.fn(async () => {}),
  openPath: vi.fn(async () => ''),
  showItemInFolder: vi.fn(),
  onBattery: () => null,
};
const app = {
  dialogs,
  system,
  version: '1.2.3',
  resourcesPath: at('resources'),
  // Names other than temp and downloads, userData among them, fall back to the folder "user".
  path: (name: string) => at({ temp: 'temp', downloads: 'Downloads' }[name] ?? 'user'),
  runtime: () => ({ name: 'chromium', version: '140' }),
  windows: () => [],
  server: { origin: 'http://app', handle: () => {} },
} as unknown as DesktopApp;
// Only this folder is made up front; the analysis test makes "temp" itself.
mkdirSync(at('user'));
/**
 * Starts with the single root "out", so that a test can compare the whole list after a folder is
 * added.
 */
const outputRoots = createOutputRoots(at('output-roots.json'), [at('out')]);
/**
 * The job policy is replaced along with the roots, since the one from createServices reads the
 * roots made there.
 */
const services: HostServices = {
  ...createServices(app),
  outputRoots,
  jobPolicy: { outputRoots: outputRoots.roots, isAllowedApiUrl: () => true },
};

const gates = { setReady: vi.fn(), flushed: vi.fn() };

/** A page that talks to the host as the real one does, without a browser between them. */
function openPage() {
  let fromPage = (_: string) => {};
  let toPage = (_: string) => {};
  const window = {
    isDestroyed: () => false,
    isCrashed: () => false,
    // The event's name is ignored: the listener registered last receives what the page sends.
    on: (_: string, listener: typeof fromPage) => {
      fromPage = listener;
    },
    send: (text: string) => {
      toPage(text);
      return true;
    },
  } as unknown as DesktopWindow;
  const host = createHostBridge(() => '');
  registerIpc(
    host,
    services,
    createMenuForPage(() => []),
    gates,
  );
  // The handlers are registered before the window is connected, as at the real start.
  host.connect(window);
  const page = createPageBridge({
    send: (text) => fromPage(text),
    pathForFile: () => '',
    takeBytes: async () => new ArrayBuffer(0),
    reportError: () => {},
  });
  toPage = page.receive;
  return { page: page.bridge, window, send: (text: string) => fromPage(text) };
}

const { page, window, send } = openPage();

it('ignores messages that name no request or note of the bridge', () => {
  // Broken JSON, JSON that is no object, and a name that plain objects inherit: a careless lookup
  // of "constructor" would find a function.
  for (const message of ['{', 'null', '{"type":"request","id":"1","name":"constructor","args":[]}'])
    expect(() => send(message)).not.toThrow();
  // This name does belong to the bridge, but as an event from host to page, not as a request.
  expect(() => send('{"type":"request","id":"1","name":"onProgress","args":[]}')).not.toThrow();
});

it('takes the page at its word only when it says that it is ready', () => {
  // 'yes' is truthy, yet it must arrive as false.
  for (const ready of [true, 'yes', false]) page.projectReady(ready as boolean);
  expect(gates.setReady.mock.calls).toEqual([[true], [false], [false]]);
});

describe('dialogs', () => {
  it('answer neutral values when cancelled', async () => {
    expect(await page.pickVideos()).toEqual([]);
    expect(await page.pickVideoFolder()).toBeNull();
    expect(await page.pickSavePath('/x.mp4')).toBe('');
    for (const pick of [page.pickVideo, page.pickImage, page.pickAudio, page.pickMusicFolder])
      expect(await pick()).toBeNull();
    // The window comes from the host's side of the connection; the page sent only the path.
    expect(dialogs.save).toHaveBeenCalledWith(window, expect.objectContaining({ defaultPath: '/x.mp4' }));
  });

  it('remember the folder of a chosen video as a place to write to', async () => {
    dialogs.save.mockResolvedValueOnce('/chosen/clip.mp4');
    expect(await page.pickSavePath('')).toBe('/chosen/clip.mp4');
    // The root is the folder of the chosen file, not the file: /chosen/clip.mp4 adds /chosen.
    expect(outputRoots.roots()).toEqual([at('out'), '/chosen']);
  });

  it('list the videos of a folder, whatever else lies in it', async () => {
    // Everything that must be left out: a folder with a video's name, a hidden file, a text file
    // and a link to nothing.
    mkdirSync(at('videos/folder.mp4'), { recursive: true });
    for (const name of ['b.MP4', 'a.mkv', '.hidden.mp4', 'notes.txt']) write(`videos/${name}`);
    symlinkSync(at('gone.mp4'), at('videos/dead link.mp4'));
    dialogs.open.mockResolvedValueOnce([at('videos')]);
    expect(await page.pickVideoFolder()).toEqual([at('videos/a.mkv'), at('videos/b.MP4')]);
    // Dropped paths need no dialog. The folder is replaced by its videos in its place, while the
    // file is kept though it does not exist.
    const dropped = [at('notes/b.mov'), at('videos')];
    expect(await page.pickVideoFolder(dropped)).toEqual([
      at('notes/b.mov'),
      at('videos/a.mkv'),
      at('videos/b.MP4'),
    ]);
    // This folder was never made; the answer is an empty list, not an error.
    dialogs.open.mockResolvedValueOnce([at('unreadable')]);
    expect(await page.pickVideoFolder()).toEqual([]);
  });

  it('list the tracks of a music folder by name', async () => {
    mkdirSync(at('music'));
    // The file called "mp3" has no extension, so it is no track.
    for (const name of ['b.mp3', 'A.WAV', 'list.txt', 'mp3']) write(`music/${name}`);
    dialogs.open.mockResolvedValueOnce([at('music')]);
    expect(await page.pickMusicFolder()).toEqual({
      folder: at('music'),
      tracks: [at('music/A.WAV'), at('music/b.mp3')],
    });
  });

  it('read pictures, and only those', async () => {
    const picture = write('logo.JPG', 'x');
    dialogs.open.mockResolvedValueOnce([picture]);
    // The single byte "x" is eA== in base64, and the upper-case JPG still gives image/jpeg.
    expect(await page.pickImage()).toEqual({ path: picture, dataUrl: 'data:image/jpeg;base64,eA==' });
    expect(await page.imageDataUrl(picture)).toBe('data:image/jpeg;base64,eA==');
    expect(await page.imageDataUrl(write('logo.gif'))).toBeNull();
    // A wrong type gives null, but a chosen picture that cannot be read rejects, so the page can
    // tell the two apart.
    dialogs.open.mockResolvedValueOnce([at('gone.png')]);
    await expect(page.pickImage()).rejects.toThrow("Error invoking remote method 'pickImage': Error: ENOENT");
  });
});

it.runIf(process.platform !== 'win32')(
  'reads neither devices nor pipes, whatever their links are called',
  async () => {
    // /dev/zero has no end, and opening a pipe that nobody writes to waits: code that read either
    // would hang instead of failing.
    symlinkSync('/dev/zero', at('endless.png'));
    execFileSync('mkfifo', [at('pipe')]);
    symlinkSync(at('pipe'), at('silent.png'));
    for (const name of ['endless.png', 'silent.png']) {
      expect(await page.imageDataUrl(at(name))).toBeNull();
      await expect(page.clipsHash(at(name))).rejects.toThrow('not an ordinary file');
    }
  },
);

describe('the system', () => {
  // The second column is the address handed to the system, or null where nothing may be opened.
  // The space shows that the parsed form is passed on, not the page's text.
  it.each([
    ['https://example.com/a b', 'https://example.com/a%20b'],
    ['mailto:a@example.com', 'mailto:a@example.com'],
    ['file:///etc/passwd', null],
    ['javascript:alert(1)', null],
    ['example.com', null],
  ])('opens %s outside: %s', async (url, opened) => {
    // The mock is shared by the rows, so the calls of the row before must go.
    system.openExternal.mockClear();
    expect(await page.openExternal(url)).toBeUndefined();
    expect(system.openExternal.mock.calls).toEqual(opened ? [[opened]] : []);
  });

  it('opens and shows only files the app may have made', async () => {
    expect(await page.openPath(at('gone.mp4'))).toBe('That file is no longer where the app put it.');
    expect(await page.openPath(write('run.sh'))).toBe("That file can't be opened from here.");
    expect(await page.openPath(write('done.MP4'))).toBe('');
    await page.showItemInFolder(folder);
    // Of the three paths only done.MP4 reached the system; the missing file and the script were
    // answered before that.
    expect(system.openPath).toHaveBeenCalledOnce();
    expect(system.showItemInFolder).not.toHaveBeenCalled();
  });

  it('tells the output folder and what the machine can carry', async () => {
    expect(await page.outputDir()).toBe(at('Downloads/Tessary'));
    const budget = await page.deviceBudget();
    expect(budget.exportConcurrency).toBe(budget.exportLanes);
    expect(budget.memBytes).toBeGreaterThan(0);
  });
});

describe('records', () => {
  it('hash only what is a local file', async () => {
    expect(await page.clipsHash(write('take.mp4', 'abc'))).toMatch(/^[0-9a-f]{64}$/);
    for (const path of ['-x', at('gone.mp4'), ''])
      await expect(page.clipsHash(path)).rejects.toThrow(
        "Error invoking remote method 'clipsHash': Error: hash path not permitted",
      );
  });

  it('read an analysis from the temporary folder alone', async () => {
    mkdirSync(at('temp'));
    write('temp/a.json', '{"highlights":[],"words":[]}');
    // Its path begins with the same letters as the folder's, so a plain prefix test would let it
    // in.
    write('temp.json', '{}');
    expect(await page.clipsReadAnalysis(at('temp/a.json'))).toEqual({ highlights: [], words: [] });
    for (const path of [at('temp.json'), at('temp/../temp.json'), at('temp'), at('temp/a.JSON')])
      await expect(page.clipsReadAnalysis(path)).rejects.toThrow('analysis path not permitted');
  });

  it('answer a refused render with its run id, then with the reason', async () => {
    const events: unknown[] = [];
    // Listening starts before the render, so an event sent too early would show up in the list.
    page.onProgress((event) => events.push(event));
    const runId = await page.startRender({ input: at('gone.mp4') } as never);
    // The id must reach the page before the error that names it. "run-1" holds only while no
    // earlier test draws a run number.
    expect([runId, events]).toEqual(['run-1', []]);
    await expect
      .poll(() => events)
      .toEqual([
        {
          type: 'error',
          runId,
          stage: 'spawn',
          message: 'that video file is no longer readable (LMX-ENGINE-3001)',
        },
      ]);
  });
});

it('exports diagnostics where the user says', async () => {
  // The first call meets the cancelled dialog and gives an empty path; the second has a queued
  // answer.
  expect(await page.exportLogs()).toBe('');
  dialogs.save.mockResolvedValueOnce(at('diagnostics.txt'));
  expect(await page.exportLogs()).toBe(at('diagnostics.txt'));
  expect(readFileSync(at('diagnostics.txt'), 'utf8')).toContain('app:      1.2.3\nchromium: 140');
});
