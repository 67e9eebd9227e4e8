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
import { drawPictures, type OutputDraw, shownAs } from './drawPictures.ts';
import type { OverlayPages } from './overlayPages.ts';
import { pngName } from './pngName.ts';
import { readImages } from './readImages.ts';
import { type DrawnCaptions, renderCaptionStates } from './renderCaptionStates.ts';
import { settleAll } from './settleAll.ts';

/** Who waits for the pictures of an export. */
export interface OverlayCaller {
  /** True once nobody does any more: the drawing then fails soon. */
  isOver: () => boolean;
  /** Which pictures there will be is known, and all but some captions are drawn. */
  onPlanned: (manifest: OverlayManifest) => Promise<void>;
  /** What was planned doesn't hold: the captions are drawn anew, in another size. */
  onAbandoned: () => Promise<void>;
}

async function renderOutput(
  pages: OverlayPages,
  fonts: readonly CustomFont[],
  out: OverlayOutput,
  folder: string,
  {
    isOver,
    onPlanned,
    onAbandoned,
  }: Omit<OverlayCaller, 'onPlanned'> & {
    onPlanned: (output: OverlayManifestOutput) => Promise<void>;
  },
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
  const frames = async (kind: LayerState['kind'], key: string, images: LayerImages = {}) => {
    const [layers, path] = [ofKind(kind), pathOf(key)];
    await drawPictures({ ...draw, images }, layers, { top: 0, height: out.playH }, path);
    return shownAs(layers, path);
  };

  const others = settleAll([
    frames('title', 'title'),
    frames('streetTitle', 'streetTitle'),
    frames('watermark', 'wm', { wmDataUrl }),
    frames('reveal', 'reveal', { revealDataUrl }),
  ]);
  const manifestOf = async ({ layers, band }: DrawnCaptions): Promise<OverlayManifestOutput> => {
    const [title, streetTitle, watermark, reveal] = await others;
    return {
      id: out.id,
      baseVideo: out.baseVideo,
      outputPath: out.outputPath,
      title: titleTypes(out) ? title : (title[0] ?? null),
      streetTitle: streetTitle[0] ?? null,
      watermark: watermark[0] ?? null,
      captions: layers,
      captionBand: band,
      reveal,
      pixelRatio: out.pixelRatio,
    };
  };
  const captions = renderCaptionStates(draw, ofKind('caption'), pathOf('caption'), {
    onPlanned: async (planned) => onPlanned(await manifestOf(planned)),
    onAbandoned,
  });
  await settleAll([others, captions]);
  return manifestOf(await captions);
}

const NOBODY: OverlayCaller = { isOver: () => false, onPlanned: async () => {}, onAbandoned: async () => {} };

/**
 * Draws the captions, titles and pictures of an export as PNG files in the folder.
 * 1. `layerStates` lists every distinct still of each layer, with the time at which it shows.
 * 2. Hidden pages draw many stills at once, of each only the piece in which it differs from the one before, and all
 *    pieces are captured in one screenshot (`captureLayers`).
 * 3. A number below them proves that the screenshot shows this draw, and faint lines through each piece that no tile of
 *    it is missing; otherwise it is taken again.
 * 4. Each piece is laid on the picture before, and the outcome saved as a file (`drawPictures`); the manifest tells the
 *    engine where and when they go.
 */
export async function renderOverlays(
  pages: OverlayPages,
  request: OverlayRequest,
  folder: string,
  caller = NOBODY,
): Promise<OverlayManifest> {
  const fonts = collectCustomFonts(request);
  const outputs: OverlayManifestOutput[] = [];
  // Loads the fonts in one page first, so that a broken font fails once and not in every page.
  await pages.use(fonts, async () => {});
  for (const out of request.outputs) {
    const onPlanned = async (planned: OverlayManifestOutput) => {
      const isLast = outputs.length === request.outputs.length - 1;
      if (isLast) await caller.onPlanned({ outputs: [...outputs, planned] });
    };
    outputs.push(await renderOutput(pages, fonts, out, folder, { ...caller, onPlanned }));
    if (caller.isOver()) throw new Error('The export was cancelled.');
  }
  return { outputs };
}
