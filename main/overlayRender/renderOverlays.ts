import type { OverlayManifest, OverlayRequest } from '../../shared/records/overlays.ts';

/** Hands every output on; the engine composites whatever layers the manifest names. */
export async function renderOverlays({ outputs }: OverlayRequest): Promise<OverlayManifest> {
  return {
    outputs: outputs.map(({ id, baseVideo, outputPath }) => ({
      id,
      baseVideo,
      outputPath,
      title: null,
      streetTitle: null,
      watermark: null,
      captions: [],
      captionBand: null,
      reveal: [],
    })),
  };
}
