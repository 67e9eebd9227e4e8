// The page starts in three steps: `boot.ts` shows the window's colours, this file connects the page to the host and
// installs every mode, and `App` asks who is signed in, listens to the host's events and draws the mode's screen.
import { createRoot } from 'react-dom/client';
import { installFlushBridge } from '../lib/flush/flushRegistry.ts';
import { ensurePresetFonts } from '../lib/fonts/fontRegistry.ts';
import { installSelectAllGuard } from '../lib/keys/selectAllGuard.ts';
import { installRendererErrorLogging } from '../lib/log/rlog.ts';
import { installDoubleClickGuard } from '../lib/pointer/doubleClickGuard.ts';
import { sendActive } from '../store/projects/modeLooks.ts';
import { mayCloseWindow } from '../store/projects/replaceWork.ts';
import { installAccountUndo } from '../store/shell/accountSteps.ts';
import { installOverlayUndo } from '../store/stage/overlayEdits.ts';
import { App } from './App.tsx';
import { applyNewProjectLook } from './applyNewProjectLook.ts';
import { installModes } from './modes/modes.ts';

// The order is fixed: a failure of a later step must reach the log, and saves must be asked for from the first moment.
const mac = navigator.userAgent.includes('Mac');
if (mac) document.documentElement.classList.add('platform-mac');
installRendererErrorLogging();
installFlushBridge(mayCloseWindow);
installModes();
// After a reload, as for another account, the window would keep the name of the project that was open.
sendActive();
installOverlayUndo();
installAccountUndo();
installSelectAllGuard(window, mac);
installDoubleClickGuard(window);
void ensurePresetFonts();
applyNewProjectLook();
createRoot(document.getElementById('root')!).render(<App />);
