import type { Protocol } from 'devtools-protocol';
import type { DebugSession } from '../browser/debugPipe.ts';
import type { BrowserPage } from '../browser/windowBrowser.ts';
import { createEmitter } from '../emitter.ts';
import type { Shortcut } from '../menuKeys.ts';
import type { DesktopWindow, KeyInput, WindowEvents, WindowOptions } from '../types.ts';
import { answerCloseQuestions } from './closeQuestion.ts';
import { dropPaths } from './dropPaths.ts';
import { guardNavigation } from './navigationGuard.ts';
import type { PageHooks, PageNote } from './page/tell.ts';
import { HOOKS, pageScript, TELL } from './pageScript.ts';
import { watchAnswers } from './watchAnswers.ts';
import { keepLeastSize, restoreWindow } from './windowBounds.ts';

interface WindowSurroundings {
  id: number;
  /** The page in its application window, which may still be starting. */
  page: Promise<BrowserPage>;
  origin: string;
  cookie: { name: string; value: string };
  shortcuts: readonly Shortcut[];
  /** A shortcut was pressed that no listener of the window has taken. */
  pressMenuKey(input: KeyInput): void;
  /** Address to which the page posts long texts. */
  sendUrl: string;
  devTools: boolean;
  /** Asks the person whether a window whose page hangs shall be closed. */
  shouldCloseHung(): Promise<boolean>;
}

export interface OwnWindow extends DesktopWindow {
  /** Process that owns the window on the screen; null before it stands. */
  readonly pid: number | null;
  /** Asks the listeners of "close". */
  mayClose(): boolean;
  /** Passes on a text that the page has posted. */
  takeMessage(text: string): void;
  /** Keeps clicks and keys from the page while a dialog is open. */
  setEnabled(enabled: boolean): void;
}

const SEND = 'desktopSend';
const STRICT = { sameSite: 'Strict' } as const;
const FOREIGN = { sameSite: 'None', secure: true } as const;

/** "clipboard-sanitized-write" is "clipboardSanitizedWrite" to the browser. */
const permissionType = (name: string) =>
  name.replace(/-(\w)/g, (_, letter: string) => letter.toUpperCase()) as Protocol.Browser.PermissionType;

const loadError = (url: string, reason: string) =>
  new Error(`The page at ${url} could not be loaded: ${reason}`);

const firstDocument = (session: DebugSession, targetId: string) =>
  new Promise<void>((resolve, reject) => {
    const stop = session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.id !== targetId) return;
      stop();
      if (frame.unreachableUrl) reject(loadError(frame.unreachableUrl, 'nothing answers there'));
      else resolve();
    });
  });

export function createDesktopWindow(options: WindowOptions, surroundings: WindowSurroundings): OwnWindow {
  const events = createEmitter<WindowEvents>();
  const { id, origin, cookie, shortcuts, sendUrl, devTools } = surroundings;
  let page: BrowserPage | null = null;
  let state: 'open' | 'crashed' | 'destroyed' = 'open';
  let isVisible = false;
  let isFocused = false;
  let isMinimised = false;
  let title = options.title;
  let hasLoaded = false;
  /** The address that `load` is opening; the navigation guard lets it through without asking. */
  let ownLoad: string | null = null;

  const opened = surroundings.page.then(async (ready) => {
    page = ready;
    ready.gone.then(end);
    await prepare(ready);
    return ready;
  });
  const end = () => {
    if (state === 'destroyed') return;
    state = 'destroyed';
    page = null;
    events.emit('closed');
  };
  opened.catch(end);

  const whenOpen = (act: (page: BrowserPage) => unknown) =>
    void opened.then((ready) => state !== 'destroyed' && act(ready)).catch(() => {});
  const callHook = <K extends keyof PageHooks>(hook: K, ...args: Parameters<PageHooks[K]>) =>
    page?.session.tell('Runtime.evaluate', {
      expression: `globalThis.${HOOKS}?.${hook}(${args.map((arg) => JSON.stringify(arg)).join()})`,
    });

  const heard = async (note: PageNote) => {
    if (!page) return;
    const { session } = page;
    switch (note.kind) {
      case 'started':
        if (title !== options.title) callHook('setTitle', title);
        // Without any click or key in the page the browser closes the window without a question.
        return session.tell('Runtime.evaluate', { expression: '0', userGesture: true });
      case 'focus':
        if (note.focused && !isFocused) events.emit('focus');
        isFocused = note.focused;
        return;
      case 'press':
        return events.emit('press');
      case 'visible':
        isMinimised = !note.visible;
        return;
      case 'key':
        if (!events.emitCancellable('key', note.input)) surroundings.pressMenuKey(note.input);
        return;
      case 'size':
        // On a small screen the window's buttons would lie outside.
        return keepLeastSize(page, {
          width: Math.min(options.minWidth, note.room.width),
          height: Math.min(options.minHeight, note.room.height),
        });
      case 'new-window':
        return events.emit('new-window', note.url);
      case 'navigation-refused':
        return void events.emitCancellable('navigate', 'will-navigate', note.url);
      case 'drop':
        return callHook('finishDrop', note.id, await dropPaths(session, note.id, note.count));
      default:
        return note satisfies never;
    }
  };

  const mayClose = () => !events.emitCancellable('close');
  const destroy = () => whenOpen(({ browser, targetId }) => browser.tell('Target.closeTarget', { targetId }));
  const close = () => {
    if (state !== 'destroyed' && mayClose()) destroy();
  };

  const stopWatching = watchAnswers(
    async () => isVisible && state === 'open' && page?.session.send('Runtime.evaluate', { expression: '0' }),
    async () => {
      // Without asking the page, whose answer would be waited for once more.
      if (state === 'open' && (await surroundings.shouldCloseHung())) destroy();
    },
  );
  events.on('closed', stopWatching);

  const startLoad = () => {
    // A crashed page that is loaded again gets a new process.
    if (state === 'crashed') state = 'open';
    events.emit('load-start');
  };

  /** Everything goes out in one go, and only the last answer is waited for. */
  const prepare = async (ready: BrowserPage) => {
    const { session, browser, targetId } = ready;
    session.on('Runtime.bindingCalled', ({ name, payload }) => {
      if (name === SEND) events.emit('message', payload);
      else if (name === TELL) heard(JSON.parse(payload)).catch(() => {});
    });
    session.on('Inspector.targetCrashed', () => {
      if (state !== 'open') return;
      state = 'crashed';
      events.emit('page-gone');
    });
    session.on('Page.loadEventFired', () => events.emit('load-end'));
    session.on('Page.lifecycleEvent', ({ name, frameId }) => {
      if (name === 'firstPaint' && frameId === targetId && !isVisible) events.emit('ready-to-show');
    });
    session.on('Page.windowOpen', ({ url }) => events.emit('new-window', url));
    answerCloseQuestions(ready, mayClose);
    guardNavigation(ready, (kind, url) => {
      const isOwn = kind === 'will-navigate' && url === ownLoad;
      const isAllowed = isOwn || !events.emitCancellable('navigate', kind, url);
      // Not earlier: a refused navigation leaves the page as it is.
      if (isAllowed && kind === 'will-navigate') startLoad();
      return isAllowed;
    });

    browser.tell('Storage.setCookies', {
      // A development page comes from another site.
      cookies: [{ ...cookie, url: origin, httpOnly: true, ...(options.webSecurity ? STRICT : FOREIGN) }],
    });
    browser.tell('Browser.grantPermissions', { permissions: options.permissions.map(permissionType) });
    browser.tell('Browser.setDownloadBehavior', { behavior: 'deny' });
    session.tell('Inspector.enable');
    session.tell('Page.enable');
    session.tell('Page.setLifecycleEventsEnabled', { enabled: true });
    session.tell('Runtime.enable');
    session.tell('Runtime.addBinding', { name: SEND });
    session.tell('Runtime.addBinding', { name: TELL });
    // A page loaded before the answer would sometimes come without the script: its process is another one.
    await session.send('Page.addScriptToEvaluateOnNewDocument', {
      source: pageScript({ shortcuts, sendUrl, title: options.title, devTools }, options.startScript),
    });
  };

  return {
    id,
    get pid() {
      return page?.pid ?? null;
    },
    mayClose,
    on: events.on,
    async load(url) {
      const { session, targetId, loadFirst } = await opened;
      if (!hasLoaded) {
        hasLoaded = true;
        startLoad();
        const arrived = firstDocument(session, targetId);
        loadFirst(url);
        return arrived;
      }
      ownLoad = url;
      const { errorText } = await session.send('Page.navigate', { url });
      ownLoad = null;
      if (errorText) throw loadError(url, errorText);
    },
    send(text) {
      if (!page || !hasLoaded || state !== 'open') return false;
      page.session.tell('Runtime.evaluate', { expression: `desktopReceive(${JSON.stringify(text)})` });
      return true;
    },
    isDestroyed: () => state === 'destroyed',
    isCrashed: () => state === 'crashed',
    isFocused: () => isFocused,
    isVisible: () => isVisible,
    isMinimised: () => isMinimised,
    show() {
      isVisible = true;
    },
    focus: () => whenOpen(({ session }) => session.tell('Page.bringToFront')),
    restore: () => whenOpen((ready) => restoreWindow(ready)),
    close,
    destroy,
    setTitle(text) {
      title = text;
      callHook('setTitle', text);
    },
    setRepresentedFile() {},
    takeMessage: (text) => events.emit('message', text),
    setEnabled: (enabled) =>
      whenOpen(({ session }) => session.tell('Input.setIgnoreInputEvents', { ignore: !enabled })),
  };
}
