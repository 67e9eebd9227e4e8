import type { Box } from '../../../shared/general/box.ts';
import type { Size } from '../video/paneFilters.ts';
import { type Layer, PLAY } from './layers.ts';

/** Boxes on this grid still lie on whole chroma samples after scaling to 720 pixels. */
const GRID = 6;

const onGrid = ({ ink, pixelRatio }: Layer, grid: number): Box => {
  const { x, y, width, height } = ink;
  const [left, top] = [Math.floor(x / grid) * grid, Math.floor(y / grid) * grid];
  return {
    x: left,
    y: top,
    width: Math.min(PLAY.width * pixelRatio, Math.ceil((x + width) / grid) * grid) - left,
    height: Math.min(PLAY.height * pixelRatio, Math.ceil((y + height) / grid) * grid) - top,
  };
};

/** Cuts the layer's box out of its pictures; a box on the grid may reach beyond a band of captions. */
function boxed({ picture }: Layer, box: Box): string[] {
  const above = Math.max(0, picture.y - box.y);
  const below = Math.max(0, box.y + box.height - picture.y - picture.height);
  return [
    'format=rgba',
    ...(above + below > 0
      ? [`pad=${picture.width}:${picture.height + above + below}:0:${above}:black@0`]
      : []),
    `crop=${box.width}:${box.height}:${box.x - picture.x}:${box.y - picture.y + above}`,
  ];
}

/** Lays one layer over the picture: ffmpeg's graph from `[base]` and the layer's input to `[out]`. */
export function layerFilters(
  layer: Layer,
  { input, base, out, size }: { input: number; base: string; out: string; size: Size },
): string[] {
  const scale = size.width / (PLAY.width * layer.pixelRatio);
  const box = onGrid(layer, scale === 1 ? 2 : GRID);
  const [x, y, width, height] = [box.x, box.y, box.width, box.height].map((value) =>
    Math.round(value * scale),
  );
  // Scaled with their alpha in them, colours don't mix with the black of clear pixels.
  const scaled =
    scale === 1
      ? []
      : ['format=gbrap', 'premultiply=inplace=1', `scale=${width}:${height}`, 'unpremultiply=inplace=1'];
  const still = `[${input}:v]${[...boxed(layer, box), ...scaled].join(',')}`;
  const place = `overlay=${x}:${y}:format=yuv420`;
  if (!layer.difference) {
    const colours = 'scale=out_color_matrix=bt709:out_range=tv,format=yuva420p';
    return [`${still},${colours}[${out}s]`, `[${base}][${out}s]${place}[${out}]`];
  }
  return [
    `${still},format=gbrap,split[${out}s][${out}t]`,
    `[${out}s]format=gbrp[${out}c]`,
    `[${out}t]alphaextract[${out}a]`,
    `[${base}]split[${out}b][${out}r]`,
    `[${out}r]crop=${width}:${height}:${x}:${y},zscale=min=709:rin=limited:m=gbr:r=full,format=gbrp[${out}p]`,
    `[${out}p][${out}c]blend=all_mode=difference[${out}d]`,
    `[${out}d][${out}a]alphamerge,scale=out_color_matrix=bt709:out_range=tv,format=yuva420p[${out}i]`,
    `[${out}b][${out}i]${place}[${out}]`,
  ];
}
