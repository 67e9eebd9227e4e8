import '@fontsource-variable/plus-jakarta-sans/index.css';
import '../../shared/looks/looks.css';
import './overlay.css';
import { drawLayers } from './drawLayers.ts';
import { loadPresetFonts, registerCustomFonts } from './fonts.ts';
import { measureCaptions } from './measureCaptions.ts';

const ready = loadPresetFonts();

const entryPoints = {
  /** For hosts that can call functions only. */
  __awaitReady: () => ready,
  __registerCustomFonts: registerCustomFonts,
  __measureCaptions: measureCaptions,
  __drawLayers: drawLayers,
};

/** What the host calls; it waits for `__overlayReady` first, and for each answer before the next call. */
export type OverlayPage = typeof entryPoints & { __overlayReady: Promise<void> };

declare global {
  interface Window extends OverlayPage {}
}

Object.assign(window, entryPoints, { __overlayReady: ready });
