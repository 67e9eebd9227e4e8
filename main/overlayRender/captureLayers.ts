import sharp from 'sharp';
import type { HiddenPage } from '../../desktop/types.ts';
import type { Rows } from '../../shared/caption/captionBand.ts';
import type { LayerState } from '../../shared/caption/layerStates.ts';
import { eraseProof } from '../../shared/caption/paintProof.ts';
import { MARK_MAX, MARK_PX, readMark } from '../../shared/caption/presentMark.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';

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

interface LayerCapture {
  /** How many of the states were drawn, from the first on. */
  count: number;
  /** The frame's rows that each picture holds, in the picture's own pixels. */
  rows: Rows;
  pixelRatio: number;
  png: Buffer;
  mark: number;
  spread: number;
}

/** Taller pages save little time for the memory that they take. */
const MAX_ROWS = 3000;

export const inPixels = ({ top, height }: Rows, pixelRatio: number): Rows => ({
  top: top * pixelRatio,
  height: height * pixelRatio,
});

let lastMark = 0;

/** Draws as many of the layers as one capture holds. */
export async function captureLayers(page: HiddenPage, draw: LayerDraw): Promise<LayerCapture> {
  lastMark = (lastMark % MARK_MAX) + 1;
  const mark = lastMark;
  const { count, top, height } = await page.call<{ count: number } & Rows>('__drawLayers', {
    ...draw,
    mark,
    maxRows: MAX_ROWS,
  });
  const size = { width: draw.out.playW, height: count * height + MARK_PX };
  const { pixelRatio = 1 } = draw.out;
  await page.resize(size.width, size.height, pixelRatio);
  const png = await page.capture({ x: 0, y: 0, ...size });
  return { count, rows: inPixels({ top, height }, pixelRatio), pixelRatio, png, mark, spread: draw.spread };
}

/** The pixels of each picture, 4 bytes each with alpha last; null when the capture shows another draw or lacks a piece. */
export async function splitCapture({
  png,
  mark,
  count,
  rows,
  pixelRatio,
}: LayerCapture): Promise<Buffer[] | null> {
  const { data, info } = await sharp(png).raw().toBuffer({ resolveWithObject: true });
  if (readMark(data, info.width, count * rows.height, pixelRatio) !== mark) return null;
  const length = info.width * rows.height * 4;
  if (!eraseProof(data.subarray(0, count * length), info.width, pixelRatio)) return null;
  return Array.from({ length: count }, (_, at) => data.subarray(at * length, (at + 1) * length));
}
