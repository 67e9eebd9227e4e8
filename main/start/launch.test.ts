import { describe, expect, it, vi } from 'vitest';
import type { ProjectCommand } from '../../bridge/records/host.ts';
import type { AppEvents, DesktopWindow, KeyInput } from '../../desktop/types.ts';
import { type fileMenu, installAppMenu } from './appMenu.ts';
import { fileCommandForInput } from './fileCommands.ts';
import { lumvexUrlFromArgv, tessaryPathsFromArgv } from './launchArguments.ts';
import { type LaunchSettings, registerLaunchHandlers } from './launchHandlers.ts';

it('finds project files among arguments, made absolute, and leaves all else', () => {
  const argv = ['/usr/bin/tessary', '--flag.tessary', 'notes.txt', 'a.TESSARY', 'file:///b%20c.tessary'];
  const more = ['lumvex://auth?x=.tessary', 'http://x/y.tessary', 'file://%zz.tessary', 'c:d.tessary'];
  expect(tessaryPathsFromArgv([...argv, ...more], '/work')).toEqual([
    '/work/a.TESSARY',
    '/b c.tessary',
    '/work/c:d.tessary',
  ]);
  expect(lumvexUrlFromArgv(['x', 'lumvex://a', 'lumvex://b'])).toBe('lumvex://a');
});

function launch({ argv = [] as string[], hasWindow = true, isFirst = true, signsIn = true } = {}) {
  const listeners = new Map<string, (...args: never[]) => void>();
  const sent: [string, ...unknown[]][] = [];
  const window = {
    isDestroyed: () => false,
    isCrashed: () => false,
    isMinimised: () => true,
  } as DesktopWindow;
  const focus = vi.fn();
  Object.assign(window, { restore: vi.fn(), focus });
  let mainWindow = hasWindow ? window : null;
  const ensureWindow = vi.fn(() => {
    mainWindow ??= window;
  });
  const quit = vi.fn();
  const settings = {
    app: {
      on: (event: string, listener: never) => listeners.set(event, listener),
      registerScheme: () => {},
      requestSingleInstanceLock: async () => isFirst,
      quit,
    },
    bridge: {
      send: (_: unknown, ...event: [string, ...unknown[]]) => sent.push(event) > 0,
    },
    mainWindow: () => mainWindow,
    ensureWindow,
    completeSignIn: async () => signsIn,
    argv,
    workingFolder: '/work',
  } as unknown as LaunchSettings;
  const handle = registerLaunchHandlers(settings);
  const emit = <K extends keyof AppEvents>(event: K, ...args: Parameters<AppEvents[K]>) =>
    listeners.get(event)!(...(args as never[]));
  return { handle, sent, emit, ready: handle.setReady, ensureWindow, focus, quit };
}

const settle = () => new Promise((resolve) => setImmediate(resolve));
const event = () => ({ preventDefault: vi.fn() });

describe('project files from outside', () => {
  it('wait for a page that is ready, in order, and again after a reload', async () => {
    const { handle, sent, emit, ready } = launch({ argv: ['a.tessary', 'b.tessary'] });
    await handle.isFirst;
    expect(sent).toEqual([]);
    ready(true);
    expect(sent).toEqual([
      ['onProjectOpenFile', '/work/a.tessary'],
      ['onProjectOpenFile', '/work/b.tessary'],
    ]);
    handle.setReady(false);
    emit('second-instance', ['c.tessary'], '/other');
    await settle();
    expect(sent).toHaveLength(2);
    ready(true);
    expect(sent.at(-1)).toEqual(['onProjectOpenFile', '/other/c.tessary']);
  });

  it('from the system are taken only when they are projects', async () => {
    const { emit, sent, ready, ensureWindow } = launch({ hasWindow: false });
    const refused = event();
    emit('open-file', refused, '/x.mp4');
    expect(refused.preventDefault).toHaveBeenCalled();
    expect(ensureWindow).not.toHaveBeenCalled();
    emit('open-file', event(), '/x.tessary');
    expect(ensureWindow).toHaveBeenCalledOnce();
    ready(true);
    expect(sent).toEqual([['onProjectOpenFile', '/x.tessary']]);
  });

  it('of two launches at once arrive both', async () => {
    const { emit, sent, ready } = launch({ argv: ['a.tessary'] });
    emit('second-instance', ['b.tessary'], '/work');
    await settle();
    ready(true);
    expect(sent.map(([, path]) => path)).toEqual(['/work/a.tessary', '/work/b.tessary']);
  });

  it('go to the first instance: a second one quits', async () => {
    const { handle, quit, sent, ready } = launch({ argv: ['a.tessary'], isFirst: false });
    expect(await handle.isFirst).toBe(false);
    ready(true);
    expect(quit).toHaveBeenCalledOnce();
    expect(sent).toEqual([]);
  });
});

it('routes links: sign-in first to the backend, others straight to the page', async () => {
  const { handle, emit, sent, focus } = launch();
  await handle.isFirst;
  emit('second-instance', ['lumvex://auth?token=t&state=s'], '/');
  await expect.poll(() => sent).toEqual([['onAuthCompleted', true]]);
  emit('open-url', event(), 'lumvex://help');
  emit('open-url', event(), 'https://elsewhere');
  expect(sent.slice(1)).toEqual([['onDeepLink', 'lumvex://help']]);
  expect(focus).toHaveBeenCalled();
});

describe('File commands before a page is ready', () => {
  it('hold the newest one, open recent projects later, and drop saves', () => {
    const { handle, sent, ready } = launch();
    for (const kind of ['open', 'new', 'save'] as const) handle.command({ kind });
    handle.command({ kind: 'openRecent', path: '/a.tessary' });
    ready(true);
    expect(sent).toEqual([
      ['onProjectOpenFile', '/a.tessary'],
      ['onProjectCommand', { kind: 'new' }],
    ]);
    handle.command({ kind: 'save' });
    expect(sent.at(-1)).toEqual(['onProjectCommand', { kind: 'save' }]);
  });

  it('make a window for Open and New, and go with their window', () => {
    const first = launch({ hasWindow: false });
    first.handle.command({ kind: 'save' });
    expect(first.ensureWindow).not.toHaveBeenCalled();
    first.handle.command({ kind: 'new' });
    expect(first.ensureWindow).toHaveBeenCalledOnce();
    first.ready(true);
    expect(first.sent).toEqual([]);

    const second = launch({ hasWindow: false });
    second.handle.command({ kind: 'open' });
    second.handle.windowGone();
    second.ready(true);
    expect(second.sent).toEqual([]);
  });
});

it.each<[string, Partial<KeyInput>, ProjectCommand['kind'] | null]>([
  ['Ctrl+S', { key: 's' }, 'save'],
  ['Ctrl+Shift+S', { key: 'S', shift: true }, 'saveAs'],
  ['Ctrl+N', { key: 'n' }, 'new'],
  ['Ctrl+Shift+N', { key: 'N', shift: true }, null],
  ['Ctrl+O', { key: 'o' }, 'open'],
  ['Ctrl+Alt+S', { key: 's', alt: true }, null],
  ['S', { key: 's', control: false }, null],
  ['a held Ctrl+S', { key: 's', repeat: true }, null],
  ['a released Ctrl+S', { key: 's', type: 'keyUp' }, null],
  ['the S key of another layout', { key: 'ы', code: 'KeyS' }, 'save'],
])('%s gives %s', (_, change, kind) => {
  const input: KeyInput = {
    type: 'keyDown',
    key: '',
    code: '',
    repeat: false,
    control: true,
    meta: false,
    alt: false,
    shift: false,
    ...change,
  };
  expect(fileCommandForInput(input, 'linux')?.kind ?? null).toBe(kind);
  expect(fileCommandForInput(input, 'darwin')).toBeNull();
});

it('rebuilds the menu with the recent projects', () => {
  const recentOf = (file: ReturnType<typeof fileMenu>) =>
    file.submenu!.find(({ label }) => label === 'Open Recent')!.submenu!;
  const setMenu = vi.fn();
  let paths: string[] = [];
  let change = () => {};
  const send = vi.fn();
  const recent = { list: () => paths, onChange: (callback: () => void) => (change = callback) };
  installAppMenu({ platform: 'darwin', appName: 'Tessary', recent, send, setMenu });
  const labels = (call: number) => setMenu.mock.calls[call]![0].map(({ label }: { label: string }) => label);
  expect(labels(0)).toEqual(['Tessary', 'File', 'Edit']);
  expect(recentOf(setMenu.mock.calls[0]![0][1])).toEqual([{ label: 'No recent projects', enabled: false }]);
  paths = ['/films/wedding.tessary'];
  change();
  const [entry] = recentOf(setMenu.mock.calls[1]![0][1]);
  expect(entry!.label).toBe('wedding.tessary');
  entry!.click!();
  expect(send).toHaveBeenCalledWith({ kind: 'openRecent', path: '/films/wedding.tessary' });
});
