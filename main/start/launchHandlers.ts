import type { ProjectCommand } from '../../bridge/records/host.ts';
import type { DesktopApp, DesktopWindow } from '../../desktop/types.ts';
import { isTessary } from '../../shared/records/projectFile.ts';
import { getLogger } from '../logging/logger.ts';
import type { HostBridge } from '../requests/hostBridge.ts';
import { fileName, lumvexUrlFromArgv, tessaryPathsFromArgv, URL_SCHEME } from './launchArguments.ts';
import { focusWindow, liveWindow } from './liveWindow.ts';
import { createOpenQueue } from './openQueue.ts';

type LaunchApp = Pick<DesktopApp, 'on' | 'registerScheme' | 'requestSingleInstanceLock' | 'quit'>;

export interface LaunchSettings {
  app: LaunchApp;
  bridge: Pick<HostBridge, 'send'>;
  mainWindow: () => DesktopWindow | null;
  ensureWindow: () => void;
  /** Trades a sign-in link for a session; answers whether it did. */
  completeSignIn: (url: string) => Promise<boolean>;
  argv: readonly string[];
  workingFolder: string;
}

export interface LaunchHandle {
  /** Opens or closes the gate for project files and held File commands. */
  setReady(ready: boolean): void;
  /** Sends a File command to the page, or holds it until one is ready. */
  command(command: ProjectCommand): void;
  windowGone(): void;
  /** False in a second instance, which quits. */
  readonly isFirst: Promise<boolean>;
}

/** Gathers project files, links and File commands from outside and hands them to the page when it can take them. */
export function registerLaunchHandlers(settings: LaunchSettings): LaunchHandle {
  const { app, bridge, ensureWindow, completeSignIn } = settings;
  const log = getLogger('launch');
  const live = () => liveWindow(settings.mainWindow());
  let isReady = false;
  let held: ProjectCommand | null = null;

  const queue = createOpenQueue((path) => {
    const window = live();
    if (!window || !bridge.send(window, 'onProjectOpenFile', path)) return false;
    log.info(`project open sent to the window: ${fileName(path)}`);
    return true;
  });

  const enqueue = (path: string, label: string) => {
    queue.push(path);
    if (queue.pending().includes(path))
      log.info(`${label}: ${fileName(path)} queued until the window is ready`);
  };

  const enqueueAll = (paths: string[], label: string, announcement: string) => {
    if (paths.length === 0) return;
    log.info(`${announcement} ${paths.length} project(s): ${paths.map(fileName).join(', ')}`);
    for (const path of paths) enqueue(path, label);
  };

  const focusLive = () => {
    const window = live();
    if (window) focusWindow(window);
    return window;
  };

  const setReady = (ready: boolean) => {
    isReady = ready;
    queue.setReady(ready);
    const window = live();
    if (!ready || !held || !window) return;
    const command = held;
    held = null;
    bridge.send(window, 'onProjectCommand', command);
  };

  const hold = (command: ProjectCommand) => {
    if (held) log.info(`File ${held.kind} replaced by ${command.kind} before the window was ready`);
    held = command;
    log.info(`File ${command.kind} held until the window is ready`);
  };

  const command = (command: ProjectCommand) => {
    const window = live();
    if (window && isReady) {
      bridge.send(window, 'onProjectCommand', command);
      return;
    }
    if (command.kind === 'save' || command.kind === 'saveAs') {
      log.info(`File ${command.kind} dropped: no page is ready to save`);
      return;
    }
    if (command.kind === 'openRecent') enqueue(command.path, 'Open Recent');
    else if (settings.mainWindow() || command.kind === 'open') hold(command);
    if (!window) ensureWindow();
  };

  const windowGone = () => {
    if (held) log.info(`File ${held.kind} dropped: its window went before it was ready`);
    held = null;
  };

  const routeLink = async (url: string | null) => {
    if (!url?.startsWith(`${URL_SCHEME}://`)) return;
    if (!url.startsWith(`${URL_SCHEME}://auth`)) {
      const window = focusLive();
      if (window) bridge.send(window, 'onDeepLink', url);
      return;
    }
    log.info('sign-in link received');
    const signedIn = await completeSignIn(url);
    const window = focusLive();
    if (window) bridge.send(window, 'onAuthCompleted', signedIn);
    else log.warn('sign-in finished with no window to tell');
  };

  app.registerScheme(URL_SCHEME);
  app.on('open-url', (event, url) => {
    event.preventDefault();
    void routeLink(url);
  });
  app.on('open-file', (event, path) => {
    event.preventDefault();
    if (!isTessary(path)) {
      log.info(`OS open-file refused, not a project: ${fileName(path)}`);
      return;
    }
    log.info(`OS open-file: ${fileName(path)}`);
    enqueue(path, 'OS open-file');
    ensureWindow();
    focusLive();
  });

  const takeLock = async () => {
    const isFirst = await app.requestSingleInstanceLock();
    if (!isFirst) app.quit();
    // On macOS too: there only an application bundle is told of its files in another way.
    else enqueueAll(tessaryPathsFromArgv(settings.argv, settings.workingFolder), 'launch', 'launched with');
    return isFirst;
  };
  const isFirst = takeLock();

  // Listens from the first moment: somebody who opens two projects at once starts the app twice.
  app.on('second-instance', async (argv, workingFolder) => {
    await isFirst;
    void routeLink(lumvexUrlFromArgv(argv));
    enqueueAll(tessaryPathsFromArgv(argv, workingFolder), 'second launch', 'second launch with');
    ensureWindow();
    focusLive();
  });

  return { setReady, command, windowGone, isFirst };
}
