import '@fontsource-variable/plus-jakarta-sans/index.css';
import '../../shared/looks/looks.css';
import './overlay.css';
import { drawLayers } from './drawLayers.ts';
import { loadPresetFonts, registerCustomFonts } from './fonts.ts';
import { measureCaptions } from './measureCaptions.ts';

const ready = loadPresetFonts();

/** What the host calls; it waits for `__overlayReady` first, and for each answer before the next call. */
Object.assign(window, {
  __overlayReady: () => ready,
  __registerCustomFonts: registerCustomFonts,
  __measureCaptions: measureCaptions,
  __drawLayers: drawLayers,
});
