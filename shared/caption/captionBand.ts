import type { Pixels } from '../general/box.ts';
import { DEFAULT_KARAOKE_SCALE, karaokeStyleOf, MARKER_STROKE, OUTLINE_EM } from '../looks/karaoke.ts';
import { EXTRUDE_DEPTH_EM } from '../looks/textStyle.ts';
import type { CaptionLook, TextLook } from '../records/looks.ts';
import { BLUR_MAX_EM } from './animPose.ts';

/** Some rows of the frame, in output pixels. */
export interface Rows {
  top: number;
  height: number;
}

const BAND_PAD_FLOOR = 96;
const LIFT_REACH_EM = 0.5;
const HARD_SHADOW_EM = 0.05;
const SOFT_SHADOW_REACH = 20;
/** A blur is seen this many times its radius away. */
const BLUR_REACH = 3;

function shadowReach(shadow: CaptionLook['shadow'], em: number): number {
  switch (shadow) {
    case 'none':
      return 0;
    case 'hard':
      return HARD_SHADOW_EM * em;
    case 'lift':
      return LIFT_REACH_EM * em;
    case 'extrude':
      return EXTRUDE_DEPTH_EM * em;
    default:
      return SOFT_SHADOW_REACH;
  }
}

type InkLook = TextLook & Partial<CaptionLook>;

const spokenStyle = (look: InkLook) => (look.karaoke ? karaokeStyleOf(look) : undefined);

/** The size of the largest letters. */
const largestEm = (look: InkLook): number =>
  Math.max(6, look.size || 0) *
  Math.max(
    1,
    spokenStyle(look) === 'scale' ? (look.karaokeScale ?? DEFAULT_KARAOKE_SCALE) : 1,
    look.emphasisOn ? (look.emphasisScale ?? 1) : 1,
  );

/** How far strokes, shadows, the pen and blur reach out of the boxes of captions and titles. */
export function inkReach(look: InkLook): number {
  const em = largestEm(look);
  const spoken = spokenStyle(look);
  const stroke = (look.strokeOn ? look.strokeWidth : 0) + (spoken === 'outline' ? OUTLINE_EM * em : 0);
  const pen = spoken === 'highlighter' && look.markerStroke ? MARKER_STROKE.padYEm * em : 0;
  const blur = look.anim === 'blur' ? BLUR_REACH * BLUR_MAX_EM * em : 0;
  return stroke + shadowReach(look.shadow, em) + pen + blur;
}

export const captionBandPad = (look: CaptionLook): number =>
  Math.max(BAND_PAD_FLOOR, Math.ceil(0.5 * largestEm(look) + inkReach(look)));

const down = (value: number, unit: number): number => Math.floor(value / unit) * unit;
const up = (value: number, unit: number): number => Math.ceil(value / unit) * unit;
const isEvenSize = (value: number): boolean => Number.isInteger(value) && value > 0 && value % 2 === 0;

/** The band of rows that holds every caption, given how far their boxes reach; null when only whole frames will do. */
export function planCaptionBand(
  { top, bottom }: { top: number; bottom: number },
  look: CaptionLook,
  playW: number,
  playH: number,
): Rows | null {
  if (!isEvenSize(playW) || !isEvenSize(playH)) return null;
  if (!Number.isFinite(top) || !Number.isFinite(bottom) || bottom <= top) return null;
  const pad = captionBandPad(look);
  const first = Math.max(0, down(top - pad, 2));
  const end = Math.min(playH, up(bottom + pad, 2));
  return end <= first || end - first >= playH ? null : { top: first, height: end - first };
}

const EDGE_ROWS = 2;

/** Whether a picture that holds the rows `drawn` of the frame has ink where a cut down to the rows `kept` would touch it. */
export function inkIsCut(
  { pixels, width, rowBytes }: Pixels,
  drawn: Rows,
  kept: Rows,
  frameRows: number,
): boolean {
  const isPainted = (from: number, to: number): boolean => {
    const end = Math.min(drawn.height, to - drawn.top);
    for (let row = Math.max(0, from - drawn.top); row < end; row++)
      for (let x = 0; x < width; x++) if (pixels[row * rowBytes + x * 4 + 3]! > 0) return true;
    return false;
  };
  const keptEnd = kept.top + kept.height;
  return (
    (kept.top > 0 && isPainted(0, kept.top + EDGE_ROWS)) ||
    (keptEnd < frameRows && isPainted(keptEnd - EDGE_ROWS, frameRows))
  );
}

/** Whether the environment asks for captions as whole frames. */
export const fullFrameForced = (env: Readonly<Record<string, string | undefined>>): boolean =>
  !['', '0', undefined].includes(env.LUMVEX_OVERLAY_FULL_FRAME);
