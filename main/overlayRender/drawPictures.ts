import { inkIsCut, type Rows } from '../../shared/caption/captionBand.ts';
import type { LayerState } from '../../shared/caption/layerStates.ts';
import type { Box } from '../../shared/general/box.ts';
import type { OverlayLayer, OverlayOutput } from '../../shared/records/overlays.ts';
import { captureLayers, type LayerImages, splitCapture } from './captureLayers.ts';
import type { CustomFont } from './customFonts.ts';
import { mustHaveContent } from './mustHaveContent.ts';
import type { OverlayPages } from './overlayPages.ts';
import { changesAtEdge, emptyPiece, inPixels, lay, type Piece, rowsWithin, savePicture } from './pieces.ts';
import { settleAll } from './settleAll.ts';

/** What all layers of an output share. */
export interface OutputDraw {
  pages: OverlayPages;
  fonts: readonly CustomFont[];
  out: OverlayOutput;
  images: LayerImages;
  /** True once nobody waits for the pictures any more. */
  isOver: () => boolean;
}

interface Waiting {
  state: LayerState;
  index: number;
  /** How many captures of it have failed. */
  tries: number;
}

/** More would take longer until the first pictures are there, and less would cost more captures. */
const MAX_STATES = 20;
const SETTLE_TRIES = 8;

/** What the manifest tells of pictures: their files, and when they show. */
export const shownAs = (states: readonly LayerState[], pathOf: (index: number) => string): OverlayLayer[] =>
  states.map(({ start, end }, index) => ({ png: pathOf(index), start, end }));

const rowsOf = ({ y, height }: Box): Rows => ({ top: y, height });

const hasInk = (pixels: Buffer): boolean => {
  for (let at = 3; at < pixels.length; at += 4) if (pixels[at]! > 0) return true;
  return false;
};

/**
 * Draws layers of one kind, in playing order, and saves each as a picture of the rows `kept`. Answers whether those rows
 * hold all of their ink; where they don't, some pictures are missing.
 */
export async function drawPictures(
  draw: OutputDraw,
  states: readonly LayerState[],
  kept: Rows | Promise<Rows>,
  pathOf: (index: number) => string,
): Promise<boolean> {
  const { pages, fonts, out, images, isOver } = draw;
  const { pixelRatio = 1 } = out;
  const frame = { width: out.playW * pixelRatio, height: out.playH * pixelRatio };
  let waiting: Waiting[] = states.map((state, index) => ({ state, index, tries: 0 }));
  const mostAtOnce = Math.min(MAX_STATES, Math.ceil(states.length / pages.count));
  let atOnce = mostAtOnce;
  // A shadow's outermost pixels are mostly too faint to show. Where they do show, the piece is drawn again, larger.
  let spread = 0.9;
  let isCut = false;
  let hasFailed = false;
  const isEnough = () => isCut || hasFailed || isOver();

  const drawAgain = (batch: readonly Waiting[]) => {
    const again = batch.map((one) => ({ ...one, tries: one.tries + 1 }));
    if (again.some(({ tries }) => tries > SETTLE_TRIES))
      throw new Error(
        'The captions could not be drawn: the browser kept showing earlier or unfinished ones.',
      );
    waiting = [...again, ...waiting];
  };

  /** Lays each piece on the picture before and saves the outcome; answers those that must be drawn again. */
  const saveSome = async (
    drawn: readonly Waiting[],
    pieces: readonly Piece[],
    drawnSpread: number,
  ): Promise<readonly Waiting[]> => {
    const rows = await kept;
    const picture = emptyPiece(inPixels({ ...rows, x: 0, y: rows.top, width: out.playW }, pixelRatio));
    for (const [at, whole] of pieces.entries()) {
      if (isEnough()) break;
      const { state, index, tries } = drawn[at]!;
      isCut = inkIsCut(whole, rowsOf(whole), rowsOf(picture), frame.height);
      if (isCut) break;
      const piece = rowsWithin(picture, whole);
      if (changesAtEdge(piece, picture, frame)) {
        spread = Math.max(spread, drawnSpread * 2);
        return drawn.slice(at);
      }
      lay(piece, picture);
      const isNeeded = mustHaveContent(state, out, images.revealDataUrl !== undefined);
      if (tries === 0 && isNeeded && !hasInk(picture.pixels)) return drawn.slice(at);
      await savePicture(pathOf(index), picture);
    }
    return [];
  };

  const drawSome = async () => {
    // Fewer with every try: a browser that is short of memory leaves out the same pieces of a tall page each time.
    const taken = waiting.splice(0, Math.ceil(atOnce / 2 ** waiting[0]!.tries));
    const capture = await pages.use(fonts, async (page) =>
      isEnough()
        ? null
        : captureLayers(page, { out, states: taken.map(({ state }) => state), spread, ...images }),
    );
    if (!capture) return;
    const count = capture.pieces.length;
    // Layers that didn't fit were laid out for nothing, so the next batch is smaller.
    atOnce = Math.min(mostAtOnce, count + 2);
    waiting = [...taken.splice(count), ...waiting];
    const pieces = await splitCapture(capture);
    drawAgain(pieces ? await saveSome(taken, pieces, capture.spread) : taken);
  };

  const work = async () => {
    try {
      while (waiting.length > 0 && !isEnough()) await drawSome();
    } catch (error) {
      hasFailed = true;
      throw error;
    }
  };
  // Two more than there are pages: while they split and save their captures, the pages go on drawing.
  await settleAll(Array.from({ length: pages.count + 2 }, work));
  return !isCut;
}
