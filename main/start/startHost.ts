/*
 * Builds the host's parts and joins them into a running app, from the environment through the
 * services to the first window. The parts meet in a few variables of `startHost`: `mainWindow` is
 * where the flush and the launch handlers find the page, and `quitting` tells the close handler
 * that a quit is under way. A flush goes out through the bridge, and its answer comes back through
 * the request handlers into `flushListeners`. `openWindow` stays null until those handlers and the
 * server's paths are in place, so an early launch event can't open a page too soon.
 */
import { join } from 'node:path';
import type { HostConfig } from '../../bridge/records/host.ts';
import type { DesktopApp, DesktopWindow } from '../../desktop/types.ts';
import { backendBase, siteOrigin } from '../backend/backendOrigin.ts';
import { devAutoLogin } from '../backend/devAutoLogin.ts';
import { clearDeadRuns } from '../engine/clearDeadRuns.ts';
import { initLogging } from '../logging/initLogging.ts';
import { getLogger } from '../logging/logger.ts';
import { MEDIA_PATH } from '../media/scheme/mediaScheme.ts';
import { sweepTimelineCache } from '../media/sweeps/sweepTimelineCache.ts';
import { createHostBridge } from '../requests/hostBridge.ts';
import { BYTES_PATH, createOfferedBytes } from '../requests/offeredBytes.ts';
import { registerIpc } from '../requests/registerIpc.ts';
import type { HostServices } from '../requests/services.ts';
import { fileMenu, installAppMenu } from './appMenu.ts';
import { createBeforeQuit } from './beforeQuit.ts';
import { createCloseFlush } from './closeFlush.ts';
import { createServices } from './createServices.ts';
import { devRendererUrl, loadDevEnv, PAGE_URL_VARIABLE, sealPackagedEnv } from './environment.ts';
import { createKillChildren } from './killChildren.ts';
import { registerLaunchHandlers } from './launchHandlers.ts';
import { liveWindow } from './liveWindow.ts';
import { createMainWindow } from './mainWindow.ts';
import { createMenuForPage } from './menuForPage.ts';
import { type AppDocument, devDocument, installedDocument } from './navigation.ts';
import { createRendererFlush, type FlushListener } from './rendererFlush.ts';
import { checkForUpdates } from './updateCheck.ts';

interface HostPlace {
  argv: readonly string[];
  workingFolder: string;
  /** The built pages. */
  pageFolder: string;
  /** Text of the script that publishes the bridge in the page. */
  bridgeScript: string;
}

/**
 * Without a development address, the page is `index.html` on the app's own server, and the
 * navigation check then compares its path as well.
 */
function appDocument(app: DesktopApp): AppDocument {
  const pageUrl = devRendererUrl(app.isPackaged);
  return pageUrl ? devDocument(pageUrl) : installedDocument(`${app.server.origin}/index.html`);
}

function startScript(app: DesktopApp, bridgeScript: string): string {
  const { platform, version, isPackaged, server } = app;
  // The page names this origin in its jobs, and the host refuses every other: one place decides.
  const backendOrigin = backendBase(isPackaged);
  const config: HostConfig = { backendOrigin, mediaBase: server.origin + MEDIA_PATH, platform, version };
  // The configuration comes first, so it is there when the bridge's script runs; freezing keeps
  // scripts in the page from changing its fields.
  return `window.lumvexConfig = Object.freeze(${JSON.stringify(config)});\n${bridgeScript}`;
}

/** Brings the host up, in an order that the later steps rely on. */
export async function startHost(app: DesktopApp, place: HostPlace): Promise<void> {
  const { isPackaged, resourcesPath } = app;
  const log = getLogger('main');

  // Read before the environment file, which decides neither about the update feed nor about the log's console.
  const site = siteOrigin();
  const isDev = process.env[PAGE_URL_VARIABLE] !== undefined;
  sealPackagedEnv('before-env-file', isPackaged);
  // The complaints are kept until `initLogging` has run further down, since the log has no folder
  // before that.
  const complaints = loadDevEnv({ isPackaged, resourcesPath, workingFolder: place.workingFolder });
  sealPackagedEnv('after-env-file', isPackaged);

  let mainWindow: DesktopWindow | null = null;
  let openWindow: (() => DesktopWindow) | null = null;
  let quitting = false;
  /** Does nothing until the host is ready: a window's page must find every request answered. */
  const ensureWindow = () => {
    // Keeps a window that is already open. `onClosed` sets the variable back to null, so the next
    // call opens a new one.
    mainWindow ??= openWindow?.() ?? null;
  };

  const offeredBytes = createOfferedBytes(app.server.origin);
  const bridge = createHostBridge(offeredBytes.offer);
  // Shared by both halves of a flush: `onAck` adds and removes listeners here, and `flushed` below
  // calls them.
  const flushListeners = new Set<FlushListener>();
  // A save limit that is unset, zero or not a number becomes undefined, so the default of 1500 ms
  // applies.
  const rendererFlush = createRendererFlush({
    send: (flushId, mayAsk) => {
      // Without a live window this answers false, the flush returns null, and nobody waits for a
      // page that is gone.
      const window = liveWindow(mainWindow);
      return window !== null && bridge.send(window, 'onProjectFlush', flushId, mayAsk);
    },
    onAck(listener) {
      flushListeners.add(listener);
      return () => flushListeners.delete(listener);
    },
    timeoutMs: Number(process.env.TESSARY_SAVE_LIMIT_MS) || undefined,
  });
  // Passed as a function because `quitting` changes only later, at `before-quit`.
  const closeFlush = createCloseFlush({ flush: rendererFlush, isQuitting: () => quitting });

  let services: HostServices | null = null;
  // Registered before the first `await`, so launch events that arrive during the start find a
  // handler. Services don't exist yet, which is why a sign-in link answers false until they do.
  const launch = registerLaunchHandlers({
    app,
    bridge,
    mainWindow: () => mainWindow,
    ensureWindow,
    completeSignIn: async (link) => services?.desktopAuth.completeDesktopAuth(link) ?? false,
    argv: place.argv,
    workingFolder: place.workingFolder,
  });
  // A second instance leaves here, before it makes services, opens the log or shows a window.
  if (!(await launch.isFirst)) return;

  services = createServices(app);
  const { recent, runs, enginePool, media, captionPreviews } = services;
  media.endLeftOverTools();
  const onBeforeQuit = createBeforeQuit({
    isAllowedApiUrl: services.jobPolicy.isAllowedApiUrl,
    fetch: app.cookies.fetch,
    quit: () => app.quit(),
    flush: rendererFlush,
    heldReservations: runs.heldReservations,
    killChildren: createKillChildren([
      runs.cancelAllRuns,
      media.proxies.cancelAllProxies,
      media.killTimelineFfmpeg,
      captionPreviews.stopAll,
      media.tools.killAll,
      enginePool.killStandbyEngine,
    ]),
  });
  app.on('window-all-closed', () => {
    // On macOS an app stays open without windows, and `activate` below opens a new one.
    if (app.platform !== 'darwin') app.quit();
  });
  app.on('before-quit', (event) => {
    // Set before the handler runs and kept even if the quit is held: windows that close from now
    // on skip their own flush, because the quit does the asking.
    quitting = true;
    onBeforeQuit(event);
  });

  await app.whenReady();
  initLogging({
    folder: app.path('logs'),
    version: app.version,
    isDev,
    level: process.env.LUMVEX_LOG_LEVEL,
  });
  for (const complaint of complaints) {
    log.warn(complaint);
    console.warn(complaint);
  }
  // The file menu is built inside a function, so it shows the recent projects at the time of the
  // call and not those of the start.
  registerIpc(
    bridge,
    services,
    createMenuForPage(() => fileMenu(recent.list(), launch.command).submenu ?? []),
    {
      setReady: launch.setReady,
      flushed(flushId, staysOpen) {
        // A copy, since a matching listener removes itself while it runs. Each compares the id, so
        // a late answer to an earlier flush changes nothing.
        for (const listener of [...flushListeners]) listener(flushId, staysOpen);
      },
    },
  );
  installAppMenu({
    platform: app.platform,
    appName: app.name,
    recent,
    send: launch.command,
    setMenu: (menu) => app.setMenu(menu),
  });
  app.server.serveFolder('/', place.pageFolder);
  app.server.handle(BYTES_PATH, offeredBytes.serve);
  app.server.handle(MEDIA_PATH, (request, response) => void media.scheme.serve(request, response));

  // Awaited before the window opens, so the page doesn't load while the sign-in is still going on.
  await devAutoLogin(app.cookies, join(app.path('userData'), 'signed-in-once'));

  // From here on `ensureWindow` can open windows. The document and the start script are worked out
  // anew for each one.
  openWindow = () =>
    createMainWindow({
      app,
      bridge,
      launch,
      closeFlush,
      document: appDocument(app),
      startScript: startScript(app, place.bridgeScript),
      onFirstPaint: enginePool.prewarmEngine,
      onClosed: () => {
        mainWindow = null;
      },
    });
  ensureWindow();
  log.info('main window created');
  // The clean-up and the update check come after the window and, where they return promises,
  // aren't awaited, so they don't hold up the first page.
  sweepTimelineCache(app.path('userData'));
  services.jobEndings.sendLeftOver();
  void clearDeadRuns(services.engine.handBack);
  void checkForUpdates({ app, siteOrigin: site });
  app.on('activate', (hasWindows) => {
    if (!hasWindows) ensureWindow();
  });
}
