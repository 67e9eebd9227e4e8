import type { TextLook } from '../records/looks.ts';
import type { OverlayOutput } from '../records/overlays.ts';
import type { BoxSize } from './placement.ts';
import type { Style } from './style.ts';
import { familyStyle, textStyle } from './textStyle.ts';

/** At scale 1 the reveal picture fills at most these fractions of the frame. */
const REVEAL_BOX = { maxW: 0.86, maxH: 0.5 };
/** The question title wraps at this width, so that it breaks at the same words on every surface. */
const TITLE_MAX_EM = 11.5;

/** A shadow ends one and a half times its blur away. */
export const REVEAL_SHADOW = { css: '0 24px 80px rgba(0,0,0,.45)', reach: 24 + 1.5 * 80 };
export const REVEAL_PICTURE_STYLE = {
  display: 'block',
  borderRadius: 18,
  boxShadow: REVEAL_SHADOW.css,
} as const;

export const streetTitleLook = ({ streetTitle, title, caption }: OverlayOutput): TextLook =>
  streetTitle?.style ?? title?.style ?? caption.style;

export const streetTitleStyle = (look: TextLook, scale: number, renderScale: number): Style => ({
  ...textStyle(look, scale, renderScale),
  maxWidth: `${TITLE_MAX_EM}em`,
  textRendering: 'geometricPrecision',
  ...familyStyle(look),
});

/** The largest size of the reveal picture, as fractions of the frame. */
export const revealCap = (scale: number): BoxSize => ({
  w: Math.min(1, REVEAL_BOX.maxW * scale),
  h: Math.min(1, REVEAL_BOX.maxH * scale),
});

/** The picture as large as the limits allow, its proportions kept; nothing without usable sizes. */
export function fitRevealBox(
  naturalW: number,
  naturalH: number,
  maxW: number,
  maxH: number,
): BoxSize | undefined {
  if (!(naturalW > 0 && naturalH > 0 && maxW > 0 && maxH > 0)) return undefined;
  const factor = Math.min(maxW / naturalW, maxH / naturalH);
  return { w: naturalW * factor, h: naturalH * factor };
}
