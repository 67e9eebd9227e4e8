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

/** Shows the picture that the watermark has now: a style brings only its path. */
export async function readWatermarkPreview(set: SetEditor, get: GetEditor): Promise<void> {
  const { png } = get().watermark;
  set({ wmPreviewUrl: null });
  if (!png) return;
  const url = await lumvex()
    .imageDataUrl(png)
    .catch(() => null);
  // Another picture may have been chosen meanwhile, and chosen with its preview.
  const { watermark, wmPreviewUrl } = get();
  if (watermark.png !== png || wmPreviewUrl !== null) return;
  // A picture of another computer can't be seen on the stage, and yet every export would be refused over it.
  set(url ? { wmPreviewUrl: url } : { watermark: patched(watermark, { png: null }) });
}
