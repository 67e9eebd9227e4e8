import { join } from 'node:path';
import { type LayerState, layerStates, titleTypes } from '../../shared/caption/layerStates.ts';
import type {
  OverlayManifest,
  OverlayManifestOutput,
  OverlayOutput,
  OverlayRequest,
} from '../../shared/records/overlays.ts';
import type { LayerImages } from './captureLayers.ts';
import { type CustomFont, collectCustomFonts } from './customFonts.ts';
import { drawCaptions } from './drawCaptions.ts';
import { drawPictures, type OutputDraw } from './drawPictures.ts';
import type { OverlayPages } from './overlayPages.ts';
import { pngName } from './pngName.ts';
import { readImages } from './readImages.ts';
import { settleAll } from './settleAll.ts';

async function renderOutput(
  pages: OverlayPages,
  fonts: readonly CustomFont[],
  out: OverlayOutput,
  folder: string,
  isOver: () => boolean,
): Promise<OverlayManifestOutput> {
  const states = layerStates(out);
  const ofKind = (kind: LayerState['kind']) => states.filter((state) => state.kind === kind);
  const { wmDataUrl, revealDataUrl } = await readImages(out);
  const draw: OutputDraw = {
    ...{ pages, fonts, isOver },
    images: {},
    // Each state brings its own words: sent along with every draw, all of them would take longer than the drawing.
    out: { ...out, caption: { ...out.caption, phrases: [] } },
  };
  const pathOf = (key: string) => (index: number) => join(folder, pngName(out.id, key, index));
  // A picture goes to its own layers only: megabytes sent along with every draw would slow all captions.
  const frames = async (kind: LayerState['kind'], key: string, images: LayerImages = {}) =>
    (await drawPictures({ ...draw, images }, ofKind(kind), { top: 0, height: out.playH }, pathOf(key))) ?? [];

  const [captions, title, streetTitle, watermark, reveal] = await settleAll([
    drawCaptions(draw, ofKind('caption'), pathOf('caption')),
    frames('title', 'title'),
    frames('streetTitle', 'streetTitle'),
    frames('watermark', 'wm', { wmDataUrl }),
    frames('reveal', 'reveal', { revealDataUrl }),
  ]);
  return {
    id: out.id,
    baseVideo: out.baseVideo,
    outputPath: out.outputPath,
    title: titleTypes(out) ? title : (title[0] ?? null),
    streetTitle: streetTitle[0] ?? null,
    watermark: watermark[0] ?? null,
    captions: captions.layers,
    captionBand: captions.band,
    reveal,
  };
}

/** Draws every layer of the outputs into the folder. Fails soon after a cancel. */
export async function renderOverlays(
  pages: OverlayPages,
  request: OverlayRequest,
  folder: string,
  isCancelled: () => boolean = () => false,
): Promise<OverlayManifest> {
  const fonts = collectCustomFonts(request);
  // Alone first: a font that can't be loaded ends the export at once, and not once in every page.
  await pages.use(fonts, async () => {});
  const outputs: OverlayManifestOutput[] = [];
  for (const out of request.outputs) {
    outputs.push(await renderOutput(pages, fonts, out, folder, isCancelled));
    if (isCancelled()) throw new Error('The export was cancelled.');
  }
  return { outputs };
}
