import { clamp } from '../general/clamp.ts';
import type { TextLook, TitleLook } from '../records/looks.ts';
import { DEFAULT_SHADOW, RENDER_W } from './lookKeys.ts';
import { isPresetFontKey } from './presetFonts.ts';
import { roundTo } from './round.ts';
import type { Style } from './style.ts';

/** The widest box, as a fraction of the surface. */
const MAX_BOX_FRAC = 0.9;
const LIFT_SHADOW =
  '0 0.012em 0.035em rgba(0,0,0,.5), 0 0.035em 0.12em rgba(0,0,0,.5), 0 0 0.45em rgba(0,0,0,.28)';
export const EXTRUDE_DEPTH_EM = 0.07;
const EXTRUDE_MAX_STEPS = 24;
/** Font size of a text watermark at scale 1. */
export const WM_RENDER_SIZE = 40;
const PREFIX_SCALE = 0.9;

/** A title's prefix is drawn plainly, whatever the look. */
export const PREFIX_STYLE: Style = {
  WebkitTextStrokeWidth: '0px',
  textShadow: 'none',
  textTransform: 'none',
  fontSize: `${PREFIX_SCALE}em`,
};

/** Not yet typed: invisible, but keeping its place, so that the box has its final size from the start. */
export const UNTYPED_STYLE: Style = { visibility: 'hidden' };

/** For a title box whose filter `prefixFilter` has moved to its words. */
export const BOX_FILTER_MOVED: Style = { filter: 'none' };

const pxOf = (value: number): string => `${roundTo(3, value)}px`;

/** Missing digits count as 0. */
export function hexToRgb(colour: string): [number, number, number] {
  const digits = `${colour.replace(/[^0-9a-f]/gi, '')}000000`;
  const channel = (at: number) => Number.parseInt(digits.slice(at, at + 2), 16);
  return [channel(0), channel(2), channel(4)];
}

export function hexA(colour: string, alpha: number): string {
  const [r, g, b] = hexToRgb(colour);
  return `rgba(${r},${g},${b},${Number.isFinite(alpha) ? alpha : 1})`;
}

const softShadow = (renderScale: number): string =>
  `0 ${pxOf(2 * renderScale)} ${pxOf(6 * renderScale)} rgba(0,0,0,.5)`;

function textShadowOf(look: Pick<TextLook, 'shadow' | 'shadowHex'>, renderScale: number): string {
  switch (look.shadow) {
    case 'none':
    case 'extrude': // Drawn by `extrudeFilter`.
      return 'none';
    case 'hard':
      return `0.05em 0.05em 0 ${look.shadowHex ?? DEFAULT_SHADOW}`;
    case 'lift':
      return LIFT_SHADOW;
    default:
      return softShadow(renderScale);
  }
}

/** A solid block under the letters: each copy shifts all that came before by one more step. */
export function extrudeFilter(sizePx: number, colour: string): string {
  const steps = clamp(Math.floor(EXTRUDE_DEPTH_EM * sizePx + 0.5), 1, EXTRUDE_MAX_STEPS);
  const step = roundTo(4, EXTRUDE_DEPTH_EM / steps);
  return Array(steps).fill(`drop-shadow(${step}em ${step}em 0 ${colour})`).join(' ');
}

const hasBubbles = (look: TextLook): boolean => look.bgStyle === 'line';

function boxBackground(look: TextLook, fontSize: number): Style {
  const { bgPadEm, bgRadiusEm } = look;
  const oneBox = !hasBubbles(look);
  return {
    padding:
      oneBox && bgPadEm !== undefined
        ? `${bgPadEm}em ${2 * bgPadEm}em`
        : `${fontSize * 0.28}px ${fontSize * 0.55}px`,
    borderRadius: oneBox && bgRadiusEm !== undefined ? `${bgRadiusEm}em` : `${fontSize * 0.36}px`,
    background: oneBox && look.bgOn ? hexA(look.bgHex, look.bgOpacity) : 'transparent',
  };
}

/**
 * The box of a caption or title. `scale` is the surface's scale (its width / 1080) times the box's own;
 * `renderScale` is the surface's alone.
 */
export function textStyle(
  look: TextLook & Pick<TitleLook, 'wordSpacingEm'>,
  scale: number,
  renderScale: number,
): Style {
  const fontSize = Math.max(6, look.size * scale);
  const stroked = look.strokeOn && look.strokeWidth;
  return {
    textShadow: textShadowOf(look, renderScale),
    // By the look's own size, so that every surface draws the same number of copies.
    ...(look.shadow === 'extrude' && {
      filter: extrudeFilter(look.size, look.shadowHex ?? DEFAULT_SHADOW),
    }),
    ...(look.tiltDeg && { transform: `rotate(${look.tiltDeg}deg)` }),
    ...(look.trackingEm && { letterSpacing: `${look.trackingEm}em` }),
    ...(look.wordSpacingEm && look.wordSpacingEm > 0 && { wordSpacing: `${look.wordSpacingEm}em` }),
    ...(look.align && look.align !== 'center' && { textAlign: look.align }),
    color: look.textHex,
    fontSize,
    lineHeight: look.lineHeightEm ?? (hasBubbles(look) ? 1.5 : 1.15),
    ...boxBackground(look, fontSize),
    ...(stroked && { WebkitTextStroke: `${look.strokeWidth * scale}px ${look.strokeHex}` }),
    paintOrder: 'stroke fill',
    whiteSpace: 'pre-wrap',
    overflowWrap: 'break-word',
    width: 'max-content',
    maxWidth: RENDER_W * MAX_BOX_FRAC * scale,
    boxSizing: 'border-box',
  };
}

/** The span around a box's words: with bubbles, each wrapped line has its own background. */
export function lineBgStyle(look: TextLook): Style | undefined {
  if (!look.bgOn || !hasBubbles(look)) return undefined;
  const pad = look.bgPadEm ?? 0.22;
  return {
    background: hexA(look.bgHex, look.bgOpacity),
    padding: `${pad}em ${roundTo(4, 2.4 * pad)}em`,
    borderRadius: `${look.bgRadiusEm ?? 0.85}em`,
    boxDecorationBreak: 'clone',
    WebkitBoxDecorationBreak: 'clone',
  };
}

/** Nothing: the case of the font's class stands. */
export const caseTransform = (look: Pick<TextLook, 'caseMode'>): 'uppercase' | 'lowercase' | undefined =>
  look.caseMode === 'upper' ? 'uppercase' : look.caseMode === 'lower' ? 'lowercase' : undefined;

export const fontClassName = (look: { font?: string; fontFamily?: string }): string =>
  !look.fontFamily && isPresetFontKey(look.font) ? `font-${look.font}` : '';

/** A custom family stands in quotes: its name may hold spaces and digits. */
export const familyStyle = (look: Pick<TextLook, 'fontFamily'>): Style =>
  look.fontFamily ? { fontFamily: `"${look.fontFamily}"` } : {};

/** The filter that a title's words take over from its box, so that the prefix stays plain. */
export function prefixFilter(look: TitleLook, prefix?: string): string | undefined {
  if (!prefix) return undefined;
  const { filter } = textStyle(look, 1, 1);
  return filter && filter !== 'none' ? filter : undefined;
}
