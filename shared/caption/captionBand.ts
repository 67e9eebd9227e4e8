import { DEFAULT_KARAOKE_SCALE, karaokeStyleOf, MARKER_STROKE, OUTLINE_EM } from '../looks/karaoke.ts';
import { EXTRUDE_DEPTH_EM } from '../looks/textStyle.ts';
import type { CaptionLook } from '../records/looks.ts';
import { BLUR_MAX_EM } from './animPose.ts';

/** How far all captions reach, the page's size, and its device pixels per page pixel. */
export interface CaptionExtents {
  top: number;
  bottom: number;
  vw: number;
  vh: number;
  dpr: number;
}

/** The rows of the frame that hold every caption of an output, so that only they need capturing. */
export interface CaptionBandPlan {
  /** In output pixels, both even. */
  band: { y: number; h: number };
  /** The rows that are captured: the band with a margin that must stay free of ink. */
  capY: number;
  capH: number;
  /** The capture's size in device pixels. */
  capPx: { width: number; height: number };
}

const BAND_PAD_FLOOR = 96;
const CAPTURE_MARGIN = 16;
const LIFT_REACH_EM = 0.5;
const HARD_SHADOW_EM = 0.05;
const SOFT_SHADOW_REACH = 20;
/** A blur is seen this many times its radius away. */
const BLUR_REACH = 3;
const LARGEST_UNIT = 64;
const WHOLE = 1e-6;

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

/** How far ink may lie outside the laid-out boxes. */
export function captionBandPad(look: CaptionLook): number {
  const spoken = look.karaoke ? karaokeStyleOf(look) : undefined;
  const em =
    Math.max(6, look.size || 0) *
    Math.max(
      1,
      spoken === 'scale' ? (look.karaokeScale ?? DEFAULT_KARAOKE_SCALE) : 1,
      look.emphasisOn ? (look.emphasisScale ?? 1) : 1,
    );
  const stroke = (look.strokeOn ? look.strokeWidth : 0) + (spoken === 'outline' ? OUTLINE_EM * em : 0);
  const pen = spoken === 'highlighter' && look.markerStroke ? MARKER_STROKE.padYEm * em : 0;
  const blur = look.anim === 'blur' ? BLUR_REACH * BLUR_MAX_EM * em : 0;
  return Math.max(BAND_PAD_FLOOR, Math.ceil(0.5 * em + stroke + shadowReach(look.shadow, em) + pen + blur));
}

const isWhole = (value: number): boolean => Math.abs(value - Math.round(value)) < WHOLE;

/** The fewest rows that are whole device pixels, four by four: other captures come out resampled. */
export function captureUnit(dpr: number): number | null {
  if (!(Number.isFinite(dpr) && dpr > 0)) return null;
  for (let unit = 1; unit <= LARGEST_UNIT; unit++)
    if (isWhole(unit * dpr) && Math.round(unit * dpr) % 4 === 0) return unit;
  return null;
}

const down = (value: number, unit: number): number => Math.floor(value / unit) * unit;
const up = (value: number, unit: number): number => Math.ceil(value / unit) * unit;
const isEvenSize = (value: number): boolean => Number.isInteger(value) && value > 0 && value % 2 === 0;

/** The band to capture, or null when only whole frames will do. */
export function planCaptionBand(
  { top, bottom, vw, vh, dpr }: CaptionExtents,
  look: CaptionLook,
  playW: number,
  playH: number,
): CaptionBandPlan | null {
  if (!isEvenSize(playW) || !isEvenSize(playH) || vw !== playW || vh !== playH) return null;
  if (!Number.isFinite(top) || !Number.isFinite(bottom) || bottom <= top) return null;
  const unit = captureUnit(dpr);
  if (unit === null || !isWhole(playW * dpr) || !isWhole(playH * dpr)) return null;

  const pad = captionBandPad(look);
  const y = Math.max(0, down(top - pad, 2));
  const end = Math.min(playH, up(bottom + pad, 2));
  if (end <= y || end - y >= playH) return null;
  const capY = Math.max(0, down(y - CAPTURE_MARGIN, unit));
  const capH = Math.min(playH, up(end + CAPTURE_MARGIN, unit)) - capY;
  return {
    band: { y, h: end - y },
    capY,
    capH,
    capPx: { width: Math.round(playW * dpr), height: Math.round(capH * dpr) },
  };
}

const OPAQUE = 10;
const SAMPLE_STEP = 64;
const BLANK_SHARE = 0.005;

/**
 * Whether a band shows nothing, by the samples that a whole frame's test would take. `pixels` are the capture's, 4
 * bytes each with alpha last; `bandTop` is the band's first row in it, `frameTop` the same row in the frame.
 */
export function bandIsBlank(
  pixels: Uint8Array,
  width: number,
  bandTop: number,
  bandRows: number,
  frameTop: number,
  frameRows: number,
): boolean {
  const samples = Math.ceil((width * frameRows) / SAMPLE_STEP);
  const first = frameTop * width;
  const offset = bandTop * width - first;
  let opaque = 0;
  for (let at = up(first, SAMPLE_STEP); at < first + bandRows * width; at += SAMPLE_STEP)
    if (pixels[(at + offset) * 4 + 3]! > OPAQUE) opaque += 1;
  return samples === 0 || opaque / samples < BLANK_SHARE;
}

const EDGE_ROWS = 2;

/** Whether ink reaches an edge where the band would cut it. */
export function paintBeyondBand(
  pixels: Uint8Array,
  width: number,
  rows: number,
  bandTop: number,
  bandRows: number,
  startsAtFrameTop: boolean,
  endsAtFrameBottom: boolean,
): boolean {
  const isPainted = (from: number, to: number): boolean => {
    const end = Math.min(rows, to) * width;
    for (let at = Math.max(0, from) * width; at < end; at++) if (pixels[at * 4 + 3]! > 0) return true;
    return false;
  };
  return (
    (!startsAtFrameTop && isPainted(0, bandTop + EDGE_ROWS)) ||
    (!endsAtFrameBottom && isPainted(bandTop + bandRows - EDGE_ROWS, rows))
  );
}

/** Whether the environment asks for captions as whole frames. */
export const fullFrameForced = (env: Readonly<Record<string, string | undefined>>): boolean =>
  !['', '0', undefined].includes(env.LUMVEX_OVERLAY_FULL_FRAME);
