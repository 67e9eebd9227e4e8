import { lumvex } from '../../../bridge/client.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import { patched } from '../../../shared/general/patched.ts';
import { WM_SCALE_MAX, WM_SCALE_MIN } from '../../../shared/looks/lookKeys.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import type { GetEditor, SetEditor } from './editorState.ts';
import { changeLookLate } from './lookDoor.ts';

export interface WatermarkOperations {
  setWmOpacity(opacity: number): void;
  setWmScale(scale: number): void;
  /** `mode` for one that was picked in a dialog, behind which another mode may have come up. */
  setWatermarkImage(path: string, previewUrl: string, mode?: ProjectMode): void;
  clearWatermarkImage(): void;
}

export const watermarkOperations = (set: SetEditor, get: GetEditor): WatermarkOperations => ({
  setWmOpacity: (opacity) => set(({ watermark }) => ({ watermark: patched(watermark, { opacity }) })),
  setWmScale: (scale) =>
    set(({ watermark }) => ({
      watermark: patched(watermark, { scale: clamp(scale, WM_SCALE_MIN, WM_SCALE_MAX) }),
    })),
  setWatermarkImage: (png, wmPreviewUrl, mode = get().mode) =>
    changeLookLate(set, mode, ({ watermark }) => ({ watermark: patched(watermark, { png }), wmPreviewUrl })),
  clearWatermarkImage: () =>
    set(({ watermark }) => ({ watermark: patched(watermark, { png: null }), wmPreviewUrl: null })),
});

/** Loads the current watermark picture, since a style holds only its path. Returns whether it had to be dropped. */
export async function readWatermarkPreview(set: SetEditor, get: GetEditor): Promise<boolean> {
  const { mode, watermark } = get();
  const { png } = watermark;
  set({ wmPreviewUrl: null });
  if (!png) return false;
  const url = await lumvex()
    .imageDataUrl(png)
    .catch(() => null);
  let isLost = false;
  changeLookLate(set, mode, ({ watermark, wmPreviewUrl }) => {
    // Another picture may have been chosen meanwhile, together with its own preview.
    if (watermark.png !== png || wmPreviewUrl !== null) return {};
    isLost = !url;
    // Drop a picture that can't be read here: it would be invisible on the stage but make every export fail.
    return url ? { wmPreviewUrl: url } : { watermark: patched(watermark, { png: null }) };
  });
  return isLost;
}
