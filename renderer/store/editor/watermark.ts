import { lumvex } from '../../../bridge/client.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import { patched } from '../../../shared/general/patched.ts';
import { WM_SCALE_MAX, WM_SCALE_MIN } from '../../../shared/looks/lookKeys.ts';
import type { GetEditor, SetEditor } from './editorState.ts';

export interface WatermarkOperations {
  setWmOpacity(opacity: number): void;
  setWmScale(scale: number): void;
  setWatermarkImage(path: string, previewUrl: string): void;
  clearWatermarkImage(): void;
}

export const watermarkOperations = (set: SetEditor): WatermarkOperations => ({
  setWmOpacity: (opacity) => set(({ watermark }) => ({ watermark: patched(watermark, { opacity }) })),
  setWmScale: (scale) =>
    set(({ watermark }) => ({
      watermark: patched(watermark, { scale: clamp(scale, WM_SCALE_MIN, WM_SCALE_MAX) }),
    })),
  setWatermarkImage: (png, wmPreviewUrl) =>
    set(({ watermark }) => ({ watermark: patched(watermark, { png }), wmPreviewUrl })),
  clearWatermarkImage: () =>
    set(({ watermark }) => ({ watermark: patched(watermark, { png: null }), wmPreviewUrl: null })),
});

/** Loads the current watermark picture, since a style holds only its path. Returns whether it had to be dropped. */
export async function readWatermarkPreview(set: SetEditor, get: GetEditor): Promise<boolean> {
  const { png } = get().watermark;
  set({ wmPreviewUrl: null });
  if (!png) return false;
  const url = await lumvex()
    .imageDataUrl(png)
    .catch(() => null);
  // Another picture may have been chosen meanwhile, together with its own preview.
  const { watermark, wmPreviewUrl } = get();
  if (watermark.png !== png || wmPreviewUrl !== null) return false;
  // Drop a picture that can't be read here: it would be invisible on the stage but make every export fail.
  set(url ? { wmPreviewUrl: url } : { watermark: patched(watermark, { png: null }) });
  return !url;
}
