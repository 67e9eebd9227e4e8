/**
 * The desktop shell as the host sees it. Everything the host asks of windows, dialogs and the system goes through
 * these types; `desktop/` implements them on an installed Chromium and knows nothing of video.
 */

/** An event that its listener may cancel by calling `preventDefault`. */
export interface CancellableEvent {
  preventDefault(): void;
}

export type Unsubscribe = () => void;

export type PathName = 'userData' | 'downloads' | 'documents' | 'temp' | 'logs';

export interface MenuItem {
  label?: string;
  /** The system's own entry ("about", "hide", "quit", "undo", "copy" …), with its label and key. */
  role?: string;
  type?: 'separator';
  accelerator?: string;
  enabled?: boolean;
  submenu?: MenuItem[];
  click?: () => void;
}

/**
 * "activate", "open-url" and "open-file" belong to application bundles, which this shell isn't: links and files reach a
 * running application as the arguments of a second launch, on every system.
 */
export interface AppEvents {
  'before-quit': (event: CancellableEvent) => void;
  'window-all-closed': () => void;
  activate: (hasWindows: boolean) => void;
  'second-instance': (argv: string[], workingFolder: string) => void;
  'open-url': (event: CancellableEvent, url: string) => void;
  'open-file': (event: CancellableEvent, path: string) => void;
}

export interface DesktopApp {
  readonly name: string;
  readonly version: string;
  /** True in an installed build, false in a development tree. */
  readonly isPackaged: boolean;
  readonly platform: NodeJS.Platform;
  /** Name and version of what the window runs on, for diagnostics. */
  runtime(): { name: string; version: string };
  /** The first graphics device, asked of the browser once; null without one. */
  graphicsDevice(): Promise<GraphicsDevice | null>;
  /** Folder of the files that ship beside the program: "engine", "fonts", "demo.env". */
  readonly resourcesPath: string;
  path(name: PathName): string;
  isReady(): boolean;
  whenReady(): Promise<void>;
  on<K extends keyof AppEvents>(event: K, listener: AppEvents[K]): Unsubscribe;
  /** Makes this app the system's handler of the scheme's links. */
  registerScheme(scheme: string): void;
  /** False when another instance holds the lock; this launch's arguments have then reached it. */
  requestSingleInstanceLock(): Promise<boolean>;
  /** Asks for a quit: "before-quit" may cancel it; otherwise windows close and the process ends. */
  quit(): void;
  /**
   * The browser can't show a menu of ours, but the menu's shortcuts work in the window. A window knows those that the
   * menu had when it was created.
   */
  setMenu(menu: MenuItem[]): void;
  /** Does nothing where the system keeps no such list. */
  addRecentDocument(path: string): void;
  windows(): DesktopWindow[];
  createWindow(options: WindowOptions): DesktopWindow;
  /** A page nobody sees, with a transparent background, for capturing layers. */
  createHiddenPage(options: HiddenPageOptions): Promise<HiddenPage>;
  readonly dialogs: Dialogs;
  readonly system: SystemServices;
  readonly cookies: CookieJar;
  readonly server: LocalServer;
}

export interface WindowOptions {
  title: string;
  width: number;
  height: number;
  minWidth: number;
  minHeight: number;
  /** Source text run in each new document before the page's own scripts. */
  startScript: string;
  /** Page permissions to grant; every other request is refused. */
  permissions: readonly string[];
  /** Off only for a development page address. */
  webSecurity: boolean;
  hideMenuBar: boolean;
}

export interface KeyInput {
  type: 'keyDown' | 'keyUp';
  key: string;
  code: string;
  repeat: boolean;
  control: boolean;
  meta: boolean;
  alt: boolean;
  shift: boolean;
}

export type NavigationKind = 'will-navigate' | 'will-redirect' | 'will-frame-navigate';

export interface WindowEvents {
  'ready-to-show': () => void;
  close: (event: CancellableEvent) => void;
  closed: () => void;
  /** The page's process crashed or was ended. */
  'page-gone': () => void;
  /** A new document is on its way; a refused navigation doesn't count. */
  'load-start': () => void;
  'load-end': () => void;
  /** One of the menu's shortcuts, which the page doesn't see; cancelling keeps the menu's entry from acting. */
  key: (event: CancellableEvent, input: KeyInput) => void;
  /** The page asked for a new window; none is ever opened. */
  'new-window': (url: string) => void;
  /** Addresses that aren't "http:" or "https:" are refused whether cancelled or not. */
  navigate: (event: CancellableEvent, kind: NavigationKind, url: string) => void;
  focus: () => void;
  /** A press of the mouse or of a key in the page, before the page acts on it. */
  press: () => void;
  /** One text that the page sent through its start script's `desktopSend`. */
  message: (text: string) => void;
}

export interface DesktopWindow {
  readonly id: number;
  on<K extends keyof WindowEvents>(event: K, listener: WindowEvents[K]): Unsubscribe;
  load(url: string): Promise<void>;
  /** Delivers one text to the page's `desktopReceive`; order is kept. False when there is no live page. */
  send(text: string): boolean;
  isDestroyed(): boolean;
  /** The page's process is gone though the window may still stand. */
  isCrashed(): boolean;
  isFocused(): boolean;
  isVisible(): boolean;
  isMinimised(): boolean;
  show(): void;
  focus(): void;
  restore(): void;
  /** Asks the window to close; "close" may cancel it. */
  close(): void;
  /** Closes without asking. */
  destroy(): void;
  setTitle(title: string): void;
  /** Does nothing where windows can't stand for a file. */
  setRepresentedFile(path: string): void;
}

export interface GraphicsDevice {
  vendorId?: number;
  deviceId?: number;
}

export interface HiddenPageOptions {
  width: number;
  height: number;
  startScript?: string;
  /** Only these addresses may be loaded or fetched; default: the local server's. */
  allow?: (url: string) => boolean;
}

interface CaptureArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Each hidden page has a window of its own, so that several capture side by side without stalls. */
export interface HiddenPage {
  load(url: string): Promise<void>;
  /** A capture has `pixelRatio` pixels for each CSS pixel. */
  resize(width: number, height: number, pixelRatio?: number): Promise<void>;
  /** Calls a global function of the page with plain data and waits for its answer. */
  call<T>(name: string, ...args: unknown[]): Promise<T>;
  /** A PNG with true alpha of the area (default: the whole page), in CSS pixels. */
  capture(area?: CaptureArea): Promise<Buffer>;
  close(): Promise<void>;
  isClosed(): boolean;
}

export interface DialogFilter {
  name: string;
  /** Without the dot; "*" for any. */
  extensions: string[];
}

export interface OpenDialogOptions {
  title?: string;
  defaultPath?: string;
  filters?: DialogFilter[];
  multiple?: boolean;
  folder?: boolean;
}

export interface SaveDialogOptions {
  title?: string;
  defaultPath?: string;
  filters?: DialogFilter[];
}

export interface MessageBoxOptions {
  type: 'info' | 'warning' | 'error' | 'question';
  title: string;
  message: string;
  detail?: string;
  buttons: string[];
  defaultId: number;
  /** The answer when the box is dismissed. */
  cancelId: number;
}

/** The owner is the window that asked, or null when it is gone. */
export interface Dialogs {
  /** The chosen paths; empty when cancelled. */
  open(owner: DesktopWindow | null, options: OpenDialogOptions): Promise<string[]>;
  /** The chosen path, or null when cancelled. */
  save(owner: DesktopWindow | null, options: SaveDialogOptions): Promise<string | null>;
  /** The index of the pressed button. */
  message(owner: DesktopWindow | null, options: MessageBoxOptions): Promise<number>;
}

export interface NotificationOptions {
  title: string;
  body: string;
  onClick?: () => void;
}

export interface SystemServices {
  /** The empty text when it worked, else the system's error text. */
  openPath(path: string): Promise<string>;
  openExternal(url: string): Promise<void>;
  showItemInFolder(path: string): void;
  canNotify(): boolean;
  notify(options: NotificationOptions): void;
  /** Keeps the computer awake until the answer is called. */
  keepAwake(reason: string): Unsubscribe;
  onBattery(): boolean | null;
}

/** The host's one HTTP client: cookies persist in a file of mode 0600 under the user-data folder. */
export interface CookieJar {
  /** `fetch` with the jar's cookies sent and kept. */
  fetch(url: string, init?: RequestInit): Promise<Response>;
  get(url: string): Promise<{ name: string; value: string }[]>;
  remove(url: string, name: string): Promise<void>;
  clear(origin: string): Promise<void>;
}

/**
 * The loopback server behind the window's fixed origin. It answers nobody but our own pages: a request without the
 * secret cookie gets 403 before any handler sees it.
 */
export interface LocalServer {
  /** "http://app.tessary.localhost" */
  readonly origin: string;
  /** Serves the files of a folder below a path prefix. */
  serveFolder(prefix: string, folder: string): void;
  /** Hands requests below a prefix to a handler that writes the answer itself. */
  handle(
    prefix: string,
    handler: (
      request: import('node:http').IncomingMessage,
      response: import('node:http').ServerResponse,
    ) => void,
  ): void;
}
