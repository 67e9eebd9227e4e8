/*
 * Paints a piece's filmstrip and, over it, its waveform on a canvas as wide as the track. The
 * effect in `ClipPictures` calls `draw` when the path, spans, scale or width change; `draw` picks
 * a picture tier, loads the sheets and the wave, and paints when all have come. `slotsOf` lays out
 * both passes, in steps of 60 px for tiles and 3 px for bars. Loading takes time, so the effect's
 * cleanup marks the older draw as unwanted, and that one stops before it paints.
 */
import { useEffect, useRef } from 'react';
import { clamp } from '../../../shared/general/clamp.ts';
import { FILMSTRIP_TIERS } from '../../../shared/media/filmstripTiers.ts';
import type { FilmstripTier } from '../../../shared/records/media.ts';
import {
  filmstripSheet,
  type LoadedSheet,
  type Waveform,
  waveformOf,
} from '../../lib/media/timelineSheets.ts';
import type { MasterSpan } from '../../lib/pieces/pieces.ts';
import { timeToPx, type WindowScale } from '../../lib/timeline/viewWindow.ts';
import styles from './ClipPictures.module.css';

const TRACK_H = 34;
const TILE_W = 60;
const WAVE_H = 13;
const BAR_W = 2;

interface Drawn {
  path: string;
  spans: readonly MasterSpan[];
  scale: WindowScale;
  widthPx: number;
}

/** Where on the track a source second is seen. */
interface Slot {
  x: number;
  width: number;
  /**
   * The second at the slot's left edge, in the time of the source and not of the timeline.
   */
  sourceSec: number;
}

/** The visible part of the spans in steps of some pixels. */
function* slotsOf({ spans, scale, widthPx }: Drawn, stepPx: number): Generator<Slot> {
  for (const { at, start, end } of spans) {
    const left = timeToPx(at, scale);
    const right = Math.min(widthPx, left + (end - start) * scale.pxPerSec);
    // Skips the steps that lie wholly before the track's left edge. With `left` at -150 and steps
    // of 60, `first` is 2 and x begins at -30. Counting from the span's own start keeps each tile
    // on the same source second while the view scrolls.
    const first = Math.max(0, Math.floor(-left / stepPx));
    for (let x = left + first * stepPx; x < right; x += stepPx)
      yield { x, width: Math.min(stepPx, right - x), sourceSec: start + (x - left) / scale.pxPerSec };
  }
}

/** The coarsest pictures that still differ from slot to slot. */
const tierFor = (slotSec: number): FilmstripTier =>
  (['coarse', 'mid'] as const).find((tier) => FILMSTRIP_TIERS[tier].intervalSec <= slotSec) ?? 'fine';

function drawTile(
  context: CanvasRenderingContext2D,
  sheet: LoadedSheet,
  { x, width, sourceSec }: Slot,
): void {
  const { picture, tileW, tileH, startSec, intervalSec, count } = sheet;
  // A second outside the sheet takes its first or last tile, so the crop stays within the pictures
  // it holds.
  const tile = clamp(Math.floor((sourceSec - startSec) / intervalSec), 0, count - 1);
  // Cropped to the slot, never stretched.
  const shownH = Math.min(tileH, (tileW * TRACK_H) / TILE_W);
  // A slot cut short shows less of the tile. With tiles of 120 by 68, a full slot takes 120 px of
  // the picture and one of 30 px takes 68 * 30 / 34 = 60.
  const shownW = (shownH * width) / TRACK_H;
  // Centres the crop for a full slot even where this one is narrower, so a cut slot begins at the
  // same picture edge.
  const left = tile * tileW + Math.max(0, (tileW - (shownH * TILE_W) / TRACK_H) / 2);
  context.drawImage(picture, left, (tileH - shownH) / 2, shownW, shownH, x, 0, width, TRACK_H);
}

function drawWave(context: CanvasRenderingContext2D, { peaks, stepSec }: Waveform, drawn: Drawn): void {
  // White bars are lost on bright footage.
  const shade = context.createLinearGradient(0, TRACK_H - 1.5 * WAVE_H, 0, TRACK_H);
  shade.addColorStop(0, '#0000');
  shade.addColorStop(1, '#000a');
  context.fillStyle = shade;
  context.fillRect(0, 0, drawn.widthPx, TRACK_H);
  context.fillStyle = '#fffc';
  for (const { x, sourceSec } of slotsOf(drawn, BAR_W + 1)) {
    // A missing peak counts as 0, and the least height of 1 px keeps a thin line where it is
    // silent. A peak of 0.5 gives 6.5 px.
    const height = Math.max(1, (peaks[Math.floor(sourceSec / stepSec)] ?? 0) * WAVE_H);
    context.fillRect(x, TRACK_H - height, BAR_W, height);
  }
}

async function draw(canvas: HTMLCanvasElement, drawn: Drawn, isWanted: () => boolean): Promise<void> {
  const { path, scale, widthPx } = drawn;
  // The seconds that one tile covers: at 20 px per second, 60 / 20 = 3.
  const tier = tierFor(TILE_W / scale.pxPerSec);
  const chunkOf = ({ sourceSec }: Slot) => Math.floor(sourceSec / FILMSTRIP_TIERS[tier].chunkSec);
  const slots = [...slotsOf(drawn, TILE_W)];
  // Each chunk is asked for once. The sheets come back in the order of this list, which is what
  // the lookup by `indexOf` below relies on.
  const chunks = [...new Set(slots.map(chunkOf))];
  const [wave, ...sheets] = await Promise.all([
    waveformOf(path),
    ...chunks.map((chunk) => filmstripSheet(path, tier, chunk)),
  ]);
  const context = canvas.getContext('2d');
  if (!context || !isWanted()) return;
  const ratio = window.devicePixelRatio || 1;
  // Setting the size clears the canvas and resets its transform, so the scaling below doesn't add
  // up from draw to draw. It waits until the loading is done: the old pictures stay up until then,
  // and nothing after this line awaits.
  canvas.width = Math.round(widthPx * ratio);
  canvas.height = Math.round(TRACK_H * ratio);
  context.scale(ratio, ratio);
  for (const slot of slots) {
    const sheet = sheets[chunks.indexOf(chunkOf(slot))];
    if (sheet) drawTile(context, sheet, slot);
  }
  if (wave) drawWave(context, wave, drawn);
}

/** What is seen and heard where in a piece; `leftPx` is where the piece begins on the track. */
export function ClipPictures({ path, spans, scale, widthPx, leftPx }: Drawn & { leftPx: number }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  // Taken apart so that the effect compares numbers; a new scale object with the same values
  // causes no repaint.
  const { pxPerSec, offsetSec } = scale;
  useEffect(() => {
    // Written this way round to turn away NaN as well as 0, since the slots divide by it.
    if (!canvas.current || !(pxPerSec > 0)) return;
    let isWanted = true;
    const drawn = { path, spans, scale: { pxPerSec, offsetSec }, widthPx };
    void draw(canvas.current, drawn, () => isWanted);
    return () => {
      isWanted = false;
    };
  }, [path, spans, pxPerSec, offsetSec, widthPx]);
  // The negative `left` moves the canvas back from the piece's edge to the track's, so x in the
  // slots is a pixel of the track.
  return (
    // biome-ignore lint/a11y/noAriaHiddenOnFocusable: a canvas takes no focus.
    <canvas
      ref={canvas}
      className={styles.pictures}
      style={{ left: -leftPx, width: widthPx }}
      aria-hidden="true"
    />
  );
}
