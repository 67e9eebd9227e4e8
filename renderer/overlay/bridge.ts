/** What the host gives this page. */
interface OverlayBridge {
  /** The folder of the preset fonts. */
  fontsDir: string;
  /** The bytes of a font file; refuses paths outside the font folders. */
  readFontFile(path: string): Promise<ArrayBuffer>;
}

declare global {
  interface Window {
    lumvexOverlay: OverlayBridge;
  }
}

export const bridge = (): OverlayBridge => window.lumvexOverlay;
