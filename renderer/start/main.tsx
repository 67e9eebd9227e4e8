import { createRoot } from 'react-dom/client';
import { installFlushBridge } from '../lib/flush/flushRegistry.ts';
import { ensurePresetFonts } from '../lib/fonts/fontRegistry.ts';
import { installSelectAllGuard } from '../lib/keys/selectAllGuard.ts';
import { installRendererErrorLogging } from '../lib/log/rlog.ts';
import { App } from './App.tsx';
import { applyNewProjectLook } from './applyNewProjectLook.ts';
import { installModes } from './installModes.ts';

// The order is fixed: a failure of a later step must reach the log, and saves must be asked for from the first moment.
const mac = navigator.userAgent.includes('Mac');
if (mac) document.documentElement.classList.add('platform-mac');
installRendererErrorLogging();
installFlushBridge();
installModes();
installSelectAllGuard(window, mac);
void ensurePresetFonts();
applyNewProjectLook();
createRoot(document.getElementById('root')!).render(<App />);
