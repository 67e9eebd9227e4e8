import sharp from 'sharp';
import type { HiddenPage } from '../../desktop/types.ts';
import type { LayerState } from '../../shared/caption/layerStates.ts';
import { eraseProof } from '../../shared/caption/paintProof.ts';
import { MARK_MAX, MARK_PX, readMark } from '../../shared/caption/presentMark.ts';
import type { Box } from '../../shared/general/box.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { inPixels, type Piece, partOf } from './pieces.ts';

/** Pictures that the page needs, as data addresses. */
export interface LayerImages {
  wmDataUrl?: string;
  revealDataUrl?: string;
}

export interface LayerDraw extends LayerImages {
  out: OverlayOutput;
  states: LayerState[];
  spread: number;
}

/** What the page has drawn: for each layer a piece of its frame, and where that stands in the page. */
interface DrawnLayers {
  pieces: { box: Box; x: number; y: number }[];
  height: number;
}

interface LayerCapture extends DrawnLayers {
  pixelRatio: number;
  png: Buffer;
  mark: number;
  spread: number;
}

/** Taller pages save little time for the memory that they take. */
const MAX_ROWS = 3000;

let lastMark = 0;

/** Draws as many of the layers as one capture holds, from the first on. */
export async function captureLayers(page: HiddenPage, draw: LayerDraw): Promise<LayerCapture> {
  lastMark = (lastMark % MARK_MAX) + 1;
  const mark = lastMark;
  const drawn = await page.call<DrawnLayers>('__drawLayers', { ...draw, mark, maxRows: MAX_ROWS });
  const size = { width: draw.out.playW, height: drawn.height + MARK_PX };
  const { pixelRatio = 1 } = draw.out;
  await page.resize(size.width, size.height, pixelRatio);
  const png = await page.capture({ x: 0, y: 0, ...size });
  return { ...drawn, pixelRatio, png, mark, spread: draw.spread };
}

/** The captured pieces, in device pixels; null when the capture shows another draw or lacks some of it. */
export async function splitCapture(capture: LayerCapture): Promise<Piece[] | null> {
  const { png, mark, height, pixelRatio } = capture;
  const { data, info } = await sharp(png).raw().toBuffer({ resolveWithObject: true });
  if (readMark(data, info.width, height * pixelRatio, pixelRatio) !== mark) return null;
  const { width, height: rows } = info;
  const page: Piece = { x: 0, y: 0, width, height: rows, pixels: data, rowBytes: width * 4 };
  const pieces = capture.pieces.map(({ box, x, y }) => ({
    ...partOf(page, inPixels({ ...box, x, y }, pixelRatio)),
    ...inPixels(box, pixelRatio),
  }));
  return pieces.every((piece) => eraseProof(piece, pixelRatio)) ? pieces : null;
}
