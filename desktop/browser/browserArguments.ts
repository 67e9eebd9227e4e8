import { statfsSync } from 'node:fs';
import type { LocalAddress } from '../server/localServer.ts';

export interface BrowserSettings {
  /** Folder of the browser's own profile. */
  profile: string;
  address: LocalAddress;
  headless: boolean;
  /** Address of the application window to open at once, and its size. */
  window?: { url: string; width: number; height: number };
  /** Name under which the desktop groups the windows. */
  name: string;
  /** Only tests open a debugging port, to attach to the running window; else the empty text. */
  debugPort: string;
  webSecurity: boolean;
}

/** What an editor's window doesn't need: each of these costs start-up time or shows something of the browser's own. */
const UNUSED_FEATURES = [
  'AcceptCHFrame',
  'AutofillServerCommunication',
  'CertificateTransparencyComponentUpdater',
  'DestroyProfileOnBrowserClose',
  'DialMediaRouteProvider',
  'GlobalMediaControls',
  'InterestFeedContentSuggestions',
  'MediaRouter',
  'OptimizationHints',
  'Translate',
  // Every window, also a hidden one, would load two pages for an address bar: seconds of processor time.
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxPopup',
];

/** Letters with soft shadows are large: with the usual limit, pages that draw captions would draw each anew every time. */
const KEPT_LETTERS = '--skia-font-cache-limit-mb=32';

const ENOUGH_SHARED_MEMORY = 2 ** 30;

/** Whether shared memory is small, as in many containers: the browser would crash on its first large picture. */
function lacksSharedMemory(): boolean {
  try {
    const { bavail, bsize } = statfsSync('/dev/shm');
    return bavail * bsize < ENOUGH_SHARED_MEMORY;
  } catch {
    return false;
  }
}

export function browserArguments(settings: BrowserSettings, isRoot: boolean): string[] {
  const { profile, address, headless, window, name, debugPort, webSecurity } = settings;
  return [
    '--remote-debugging-pipe',
    `--user-data-dir=${profile}`,
    `--host-resolver-rules=MAP ${address.host}:80 127.0.0.1:${address.port}`,
    `--class=${name}`,
    `--disable-features=${UNUSED_FEATURES.join(',')}`,
    '--autoplay-policy=no-user-gesture-required',
    '--disable-background-networking',
    '--disable-breakpad',
    '--disable-client-side-phishing-detection',
    '--disable-component-update',
    '--disable-default-apps',
    '--disable-domain-reliability',
    '--disable-extensions',
    '--disable-search-engine-choice-screen',
    '--disable-sync',
    '--hide-crash-restore-bubble',
    '--no-default-browser-check',
    '--no-first-run',
    '--no-pings',
    // Without it the first start asks for the password of the system's key ring.
    '--password-store=basic',
    '--use-mock-keychain',
    // Without it a bar above the page warns of the resolver rule at every start.
    '--test-type',
    ...(headless ? ['--headless', '--hide-scrollbars', '--mute-audio', KEPT_LETTERS] : []),
    // Chromium refuses to run its sandbox as root.
    ...(isRoot ? ['--no-sandbox'] : []),
    ...(lacksSharedMemory() ? ['--disable-dev-shm-usage'] : []),
    ...(webSecurity ? [] : ['--disable-web-security']),
    ...(debugPort === '' ? [] : [`--remote-debugging-port=${debugPort}`]),
    ...(window
      ? [`--window-size=${window.width},${window.height}`, `--app=${window.url}`]
      : ['--no-startup-window']),
  ];
}
