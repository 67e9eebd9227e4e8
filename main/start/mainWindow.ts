import type { CancellableEvent, DesktopApp, DesktopWindow } from '../../desktop/types.ts';
import { getLogger } from '../logging/logger.ts';
import type { HostBridge } from '../requests/hostBridge.ts';
import { fileCommandForInput } from './fileCommands.ts';
import type { LaunchHandle } from './launchHandlers.ts';
import { type AppDocument, blockForeignNavigation } from './navigation.ts';

/** Every other permission that a page asks for is refused. */
const ALLOWED_PERMISSIONS = ['clipboard-sanitized-write'];

interface MainWindowSettings {
  app: Pick<DesktopApp, 'createWindow' | 'platform' | 'system'>;
  bridge: HostBridge;
  launch: Pick<LaunchHandle, 'setReady' | 'windowGone'>;
  closeFlush: (event: CancellableEvent, window: DesktopWindow) => void;
  document: AppDocument;
  /** Publishes the bridge in the page. */
  startScript: string;
  onFirstPaint: () => void;
  onClosed: () => void;
}

/** Creates, wires and loads the one window that shows the editor page. */
export function createMainWindow(settings: MainWindowSettings): DesktopWindow {
  const { app, bridge, launch, closeFlush, document, startScript } = settings;
  const log = getLogger('main');
  const isMac = app.platform === 'darwin';
  const window = app.createWindow({
    title: 'Tessary',
    width: 1280,
    height: 820,
    minWidth: 1040,
    minHeight: 680,
    startScript,
    permissions: ALLOWED_PERMISSIONS,
    webSecurity: document.kind !== 'dev',
    hideMenuBar: !isMac,
  });
  bridge.connect(window);

  const pageGone = () => {
    launch.setReady(false);
    launch.windowGone();
  };
  launch.setReady(false);
  /** Its page is loading: it has nothing to save yet, and the question would find nobody. */
  let isSilent = false;
  window.on('message', () => {
    isSilent = false;
  });
  window.on('close', (event) => isSilent || closeFlush(event, window));
  window.on('closed', () => {
    settings.onClosed();
    pageGone();
  });
  window.on('page-gone', () => {
    log.error('the page crashed or was ended');
    pageGone();
  });
  window.on('load-start', () => {
    isSilent = true;
    launch.setReady(false);
  });
  if (!isMac)
    window.on('key', (event, input) => {
      const command = fileCommandForInput(input, app.platform);
      if (!command) return;
      event.preventDefault();
      bridge.send(window, 'onProjectCommand', command);
    });
  window.on('ready-to-show', () => {
    window.show();
    settings.onFirstPaint();
  });
  window.on('new-window', (url) => {
    if (/^https?:/i.test(url)) void app.system.openExternal(url);
  });
  blockForeignNavigation(window, document, (url, kind) =>
    log.warn(`blocked ${kind} away from the app`, { url: url.slice(0, 200) }),
  );
  window.load(document.url).catch((error) => log.error('the page could not be loaded', error));
  return window;
}
