import type { CaptionLook, TextLook } from '../records/looks.ts';
import { minorWordIndices, pickEmphasisIndex } from './emphasis.ts';
import { karaokeWordStyle } from './karaoke.ts';
import { DEFAULT_ACCENT } from './lookKeys.ts';
import type { Style } from './style.ts';
import { caseTransform, familyStyle, fontClassName } from './textStyle.ts';

export interface WordPaint {
  style: Style;
  /** Only for the emphasised word. */
  className?: string;
}

function emphasised(look: TextLook): WordPaint {
  const { emphasisFont: font, emphasisFontFamily: fontFamily, emphasisScale: scale } = look;
  const fontClass = fontClassName({ font, fontFamily });
  const textTransform = caseTransform(look);
  return {
    className: fontClass ? `cap-em ${fontClass}` : 'cap-em',
    style: {
      ...familyStyle({ fontFamily }),
      ...(scale && scale !== 1 && { fontSize: `${scale}em` }),
      ...(look.emphasisUnderline && { textDecoration: 'underline' }),
      // The font's class has a case of its own, which would win over the one that the look asks for.
      ...(fontClass && textTransform && { textTransform }),
    },
  };
}

/** A caption's look, or a title's, which has no spoken words. */
type PaintedLook = TextLook & Partial<Omit<CaptionLook, 'anim'>>;

/** How each word of one line is painted; `lit` flags those being spoken, `t` is their paint time. */
export function wordPaint(
  look: PaintedLook,
  words: readonly string[],
  lit: readonly boolean[] = [],
  t = 1,
): WordPaint[] {
  const emphasisAt = look.emphasisOn ? pickEmphasisIndex(words) : -1;
  const minor = new Set(look.accentOn ? minorWordIndices(words) : []);
  return words.map((_, index) => {
    const isLit = Boolean(look.karaoke && lit[index]);
    const isEmphasised = index === emphasisAt;
    let color = look.textHex;
    if (isLit) color = look.karaokeHex ?? look.textHex;
    else if (isEmphasised) color = look.emphasisHex || look.textHex;
    else if (minor.has(index)) color = look.accentHex || DEFAULT_ACCENT;
    const { className, style } = isEmphasised ? emphasised(look) : { style: undefined };
    return {
      style: { color, ...(isLit && karaokeWordStyle(look as CaptionLook, t)), ...style },
      ...(className && { className }),
    };
  });
}
