import '@fontsource-variable/plus-jakarta-sans/index.css';
import '../../shared/looks/looks.css';
import './overlay.css';
import { drawCaptionStack } from './drawCaptionStack.ts';
import { drawLayer } from './drawLayer.ts';
import { loadPresetFonts, registerCustomFonts } from './fonts.ts';
import { measureCaptions } from './measureCaptions.ts';
import { observePaint } from './painted.ts';

const ready = loadPresetFonts();

const entryPoints = {
  /** For hosts that can call functions only. */
  __awaitReady: () => ready,
  __registerCustomFonts: registerCustomFonts,
  __measureCaptions: measureCaptions,
  __drawLayer: drawLayer,
  __drawCaptionStack: drawCaptionStack,
};

/** What the host calls; it waits for `__overlayReady` first, and for each answer before the next call. */
export type OverlayPage = typeof entryPoints & { __overlayReady: Promise<void> };

declare global {
  interface Window extends OverlayPage {}
}

observePaint();
Object.assign(window, entryPoints, { __overlayReady: ready });
