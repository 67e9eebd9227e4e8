/*
 * Starts the whole host on a shell of plain objects and checks launching, closing, quitting and a
 * second instance from the outside. `fakeShell` joins each window to a page bridge: the page's
 * texts arrive as the window's `message` event, and the host's texts go into the bridge's
 * `receive`. A close first asks the `close` listeners, then emits `closed` and, after the last
 * window, `window-all-closed`, from which the host goes on to quit. Each shell works in its own
 * temporary folder, which is removed after the test.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it } from 'vitest';
import type { Bridge } from '../../bridge/bridge.ts';
import { createPageBridge } from '../../bridge/pageBridge.ts';
import type { DesktopApp, DesktopWindow, WindowOptions } from '../../desktop/types.ts';
import { startHost } from './startHost.ts';

const folders: string[] = [];
afterEach(() => {
  // `splice(0)` empties the list as it hands the folders over, so the next test doesn't remove
  // them again.
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true });
});

type Listener = (...args: unknown[]) => void;

function emitter() {
  const listeners = new Map<string, Listener[]>();
  return {
    on(event: string, listener: Listener) {
      // Makes a new array each time, so a listener added during an `emit` doesn't join the loop
      // that is running.
      listeners.set(event, [...(listeners.get(event) ?? []), listener]);
      return () => {};
    },
    emit: (event: string, ...args: unknown[]) => {
      for (const listener of listeners.get(event) ?? []) listener(...args);
    },
    /** Answers whether a listener cancelled it. */
    ask(event: string) {
      // Only a cancel made during the call counts. It emits through `this`, so it has to be called
      // as a method.
      let cancelled = false;
      this.emit(event, { preventDefault: () => (cancelled = true) });
      return cancelled;
    },
  };
}

/** A shell without a browser: its window's page talks through the same texts as the real one. */
function fakeShell({ isFirst = true } = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-start-'));
  folders.push(folder);
  const appEvents = emitter();
  const windows: DesktopWindow[] = [];
  const pages: { bridge: Bridge; options: WindowOptions; url: string }[] = [];
  const state = { quit: false };

  const createWindow = (options: WindowOptions): DesktopWindow => {
    const events = emitter();
    let destroyed = false;
    const page = createPageBridge({
      send: (text) => events.emit('message', text),
      pathForFile: () => '',
      takeBytes: async () => new ArrayBuffer(0),
      reportError: () => {},
    });
    const window = {
      ...events,
      isDestroyed: () => destroyed,
      isCrashed: () => false,
      isMinimised: () => false,
      focus: () => {},
      show: () => {},
      send(text: string) {
        page.receive(text);
        return true;
      },
      async load(url: string) {
        // Only records the page and emits no load event; a test that needs a page in the middle of
        // loading emits `load-start` itself.
        pages.push({ bridge: page.bridge, options, url });
      },
      close() {
        if (events.ask('close')) return;
        // The window counts as destroyed and has left the list before `closed` is emitted, so
        // listeners already see the final state.
        destroyed = true;
        windows.splice(windows.indexOf(window), 1);
        events.emit('closed');
        if (windows.length === 0) appEvents.emit('window-all-closed');
      },
    } as unknown as DesktopWindow;
    windows.push(window);
    return window;
  };

  const app = {
    name: 'Tessary',
    version: '1.2.3',
    platform: 'linux',
    isPackaged: true,
    resourcesPath: folder,
    path: (name: string) => join(folder, name),
    ...appEvents,
    isReady: () => true,
    whenReady: async () => {},
    registerScheme: () => {},
    requestSingleInstanceLock: async () => isFirst,
    setMenu: () => {},
    windows: () => windows,
    createWindow,
    server: { origin: 'http://app.test', serveFolder: () => {}, handle: () => {} },
    cookies: { fetch: async () => new Response('{}'), get: async () => [] },
    dialogs: {},
    system: {},
    quit: () => {
      // Once the quit has gone through it stays true, and `||=` then no longer asks the listeners.
      // A cancelled quit leaves it false, so a later call asks again.
      state.quit ||= !appEvents.ask('before-quit');
    },
  } as unknown as DesktopApp;
  const start = (argv: string[] = []) =>
    startHost(app, { argv, workingFolder: folder, pageFolder: folder, bridgeScript: 'publishBridge()' });
  return { folder, app, appEvents, windows, pages, state, start };
}

it('opens one window whose page finds every request answered and knows its backend', async () => {
  const { folder, pages, start, appEvents } = fakeShell();
  await start(['wedding.tessary']);
  const { bridge, options, url } = pages[0]!;
  expect(url).toBe('http://app.test/index.html');
  expect(options).toMatchObject({ width: 1280, minHeight: 680, webSecurity: true, hideMenuBar: true });
  // The configuration has to stand on the first line and the bridge's script on the second, which
  // finds it already set.
  expect(options.startScript).toMatch(
    /^window\.lumvexConfig = .*"backendOrigin":"https:\/\/.*\npublishBridge\(\)$/,
  );
  expect(await bridge.outputDir()).toBe(join(folder, 'downloads/Tessary'));

  const opened: string[] = [];
  bridge.onProjectOpenFile((path) => opened.push(path));
  bridge.projectReady(true);
  // The path from the command line waits until the page says that it is ready, and arrives joined
  // to the working folder.
  expect(opened).toEqual([join(folder, 'wedding.tessary')]);
  // The window is still open, so a second launch must not open another.
  appEvents.emit('second-instance', [], '/');
  expect(pages).toHaveLength(1);
  expect(readFileSync(join(folder, 'logs/main.log'), 'utf8')).toMatch(
    /launched with 1 project\(s\): wedding\.tessary[\s\S]*starting — file log level info[\s\S]*main window created/,
  );
});

it('writes the saves before its last window closes, then quits', async () => {
  const { pages, start, windows, state } = fakeShell();
  await start();
  const { bridge } = pages[0]!;
  const asked: number[] = [];
  bridge.onProjectFlush((id) => asked.push(id));
  const [window] = windows;
  window!.close();
  window!.close();
  // Two closes lead to one question, and the window stays until the page answers.
  expect([asked, windows.length]).toEqual([[1], 1]);
  bridge.projectFlushed(1);
  // The answer reaches the window through promises, so the test polls for the quit and doesn't
  // expect it at once.
  await expect.poll(() => state.quit).toBe(true);
  expect([asked, windows.length]).toEqual([[1], 0]);
});

it('closes a window whose page is still loading without asking it', async () => {
  const { start, windows, state } = fakeShell();
  await start();
  const [window] = windows;
  // A page that is still loading can't answer. The close must pass without a flush, so the window
  // and the app are gone in the same call.
  (window as unknown as ReturnType<typeof emitter>).emit('load-start');
  window!.close();
  expect([windows.length, state.quit]).toEqual([0, true]);
});

it('leaves everything to the first instance', async () => {
  const { folder, pages, start, state } = fakeShell({ isFirst: false });
  await start(['wedding.tessary']);
  // The missing log folder shows that the host stopped before it set up logging.
  expect([pages.length, state.quit, existsSync(join(folder, 'logs'))]).toEqual([0, true, false]);
});
