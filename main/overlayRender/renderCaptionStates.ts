import { fullFrameForced, planCaptionBand, type Rows } from '../../shared/caption/captionBand.ts';
import type { LayerState } from '../../shared/caption/layerStates.ts';
import type { OverlayLayer } from '../../shared/records/overlays.ts';
import { drawPictures, type OutputDraw, shownAs } from './drawPictures.ts';
import { settleAll } from './settleAll.ts';

/** Captions measured per page; with fewer, starting another page costs more than it saves. */
const MEASURED_AT_ONCE = 200;

/** The rows that hold all captions of an output, so that their pictures need no others; null for whole frames. */
async function planBand(
  { pages, fonts, out }: OutputDraw,
  states: readonly LayerState[],
): Promise<Rows | null> {
  if (states.length === 0 || fullFrameForced(process.env)) return null;
  const measure = (from: number) =>
    pages.use(fonts, (page) =>
      page.call<{ top: number; bottom: number }>('__measureCaptions', {
        out,
        states: states.slice(from, from + MEASURED_AT_ONCE),
      }),
    );
  try {
    const starts = Array.from(
      { length: Math.ceil(states.length / MEASURED_AT_ONCE) },
      (_, at) => at * MEASURED_AT_ONCE,
    );
    const extents = await settleAll(starts.map(measure));
    const extent = {
      top: Math.min(...extents.map(({ top }) => top)),
      bottom: Math.max(...extents.map(({ bottom }) => bottom)),
    };
    return planCaptionBand(extent, out.caption.style, out.playW, out.playH);
  } catch (error) {
    const reason = (error as Error).message;
    console.warn(`overlayRender: caption measurement failed, capturing captions full-frame — ${reason}`);
    return null;
  }
}

export interface DrawnCaptions {
  layers: OverlayLayer[];
  band: { y: number; h: number } | null;
}

/** What is told of the captions while they are drawn. */
interface CaptionNews {
  /** Where and when they will show, as long as the band holds them all. */
  onPlanned: (captions: DrawnCaptions) => Promise<void>;
  /** It doesn't: every picture is about to be replaced by a whole frame. */
  onAbandoned: () => Promise<void>;
}

/** Draws the captions as a band of rows when one holds them all, else as whole frames. */
export async function renderCaptionStates(
  draw: OutputDraw,
  states: readonly LayerState[],
  pathOf: (index: number) => string,
  { onPlanned, onAbandoned }: CaptionNews,
): Promise<DrawnCaptions> {
  const { out } = draw;
  const wholeFrame = { top: 0, height: out.playH };
  const layers = shownAs(states, pathOf);
  const inBand = ({ top, height }: Rows): DrawnCaptions => ({ layers, band: { y: top, h: height } });
  let reason = '';
  const planned = planBand(draw, states);
  // Drawn while the band is still measured: it only matters for saving.
  const drawn = drawPictures(
    draw,
    states,
    planned.then((band) => band ?? wholeFrame),
    pathOf,
  ).catch(async (error: Error) => {
    // Without a band these were whole frames already.
    if (!(await planned)) throw error;
    reason = ` — ${error.message}`;
    return false;
  });
  const [isWhole, band] = await settleAll([
    drawn,
    planned.then(async (rows) => {
      if (rows) await onPlanned(inBand(rows));
      return rows;
    }),
  ]);
  if (isWhole) return band ? inBand(band) : { layers, band };
  console.warn(
    `overlayRender: caption band abandoned (paint at its edge, a capture that is not the full-frame one's pixels, or a capture that threw), recapturing ${out.id}'s captions full-frame${reason}`,
  );
  await onAbandoned();
  await drawPictures(draw, states, wholeFrame, pathOf);
  return { layers, band: null };
}
