/** What the host gives this page: its own bridge script, or functions that it exposes, answers the calls. */
export interface OverlayBridge {
  /** The folder of the preset fonts. */
  fontsDir: string;
  /** A font file as Base64; refuses paths outside the font folders. */
  readFontFile(path: string): string | Promise<string>;
}

declare global {
  interface Window {
    lumvexOverlay: OverlayBridge;
  }
}

export const bridge = (): OverlayBridge => window.lumvexOverlay;
