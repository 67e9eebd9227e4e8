/**
 * Drawing properties as React takes them; the overlay page applies the same records with `applyStyle`.
 * A bare number is in pixels, except for those in `UNITLESS_PROPS`.
 */
export interface Style {
  background?: string;
  backgroundPosition?: string;
  backgroundRepeat?: string;
  backgroundSize?: string;
  borderRadius?: number | string;
  boxShadow?: string;
  boxDecorationBreak?: 'clone';
  WebkitBoxDecorationBreak?: 'clone';
  boxSizing?: 'border-box';
  color?: string;
  direction?: 'ltr' | 'rtl';
  display?: 'block' | 'inline-block';
  filter?: string;
  fontFamily?: string;
  fontSize?: number | string;
  height?: number | string;
  left?: string;
  letterSpacing?: string;
  lineHeight?: number;
  margin?: string;
  maxWidth?: number | string;
  minWidth?: number;
  opacity?: number;
  overflowWrap?: 'break-word';
  padding?: string;
  paddingBottom?: string;
  paintOrder?: string;
  scale?: string;
  textAlign?: 'left' | 'center' | 'right';
  textDecoration?: string;
  textRendering?: 'geometricPrecision';
  textShadow?: string;
  textTransform?: 'uppercase' | 'lowercase' | 'none';
  top?: string;
  transform?: string;
  transformOrigin?: string;
  translate?: string;
  unicodeBidi?: 'embed' | 'isolate';
  visibility?: 'hidden';
  WebkitTextStroke?: string;
  WebkitTextStrokeWidth?: string;
  whiteSpace?: 'pre' | 'pre-wrap';
  width?: number | string;
  wordSpacing?: string;
  zoom?: number;
}

const UNITLESS_PROPS: ReadonlySet<string> = new Set([
  'lineHeight',
  'opacity',
  'fontWeight',
  'zIndex',
  'flex',
  'flexGrow',
  'flexShrink',
  'order',
  'zoom',
]);

/** `WebkitTextStroke` → `-webkit-text-stroke` */
export const cssName = (property: string): string =>
  property.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`);

export const cssValue = (property: string, value: string | number): string =>
  typeof value === 'number' && !UNITLESS_PROPS.has(property) ? `${value}px` : String(value);
