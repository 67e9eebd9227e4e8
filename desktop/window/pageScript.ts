import { isPressed } from '../menuKeys.ts';
import { keepKeys } from './page/keepKeys.ts';
import { postLongTexts } from './page/postLongTexts.ts';
import { quietBrowser } from './page/quietBrowser.ts';
import { refuseNewWindows } from './page/refuseNewWindows.ts';
import { refuseUnfetchedNavigation } from './page/refuseUnfetchedNavigation.ts';
import { reportWindow } from './page/reportWindow.ts';
import { resolveDrops } from './page/resolveDrops.ts';
import type { PageSettings } from './page/tell.ts';

/** Name of the binding through which the page's part of the shell talks to the host. */
export const TELL = 'desktopTell';
/** Name of the page's object that the host calls. */
export const HOOKS = 'desktopHooks';

/** The text that runs in each new document: the shell's part first, then the application's own start script. */
export function pageScript(settings: PageSettings, startScript: string): string {
  return `{
const send = window.${TELL};
delete window.${TELL};
const tell = (note) => send(JSON.stringify(note));
(${refuseNewWindows})(tell);
if (window === window.top) {
const settings = ${JSON.stringify(settings)};
(${refuseUnfetchedNavigation})(tell);
(${quietBrowser})(settings);
(${keepKeys})(settings, tell, ${isPressed});
(${postLongTexts})(settings);
Object.defineProperty(window, '${HOOKS}', {
  value: { ...(${resolveDrops})(tell), ...(${reportWindow})(tell, settings) },
});
${startScript}
}
}`;
}
