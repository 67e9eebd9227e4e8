import type { PresetFontKey } from '../records/looks.ts';

interface PresetFont {
  label: string;
  cssFamily: string;
  /** The family name written inside the font file. */
  internalFamily: string;
  file: string;
  weight: string;
  style?: 'italic';
}

const font = (
  label: string,
  cssFamily: string,
  internalFamily: string,
  file: string,
  weight: string,
  style?: 'italic',
): PresetFont => ({ label, cssFamily, internalFamily, file, weight, ...(style && { style }) });

/** The fonts that come with the program, in the order in which they are offered. */
export const PRESET_FONTS: Readonly<Record<PresetFontKey, PresetFont>> = {
  classic: font('Montserrat', 'Montserrat', 'Montserrat ExtraBold', 'Montserrat-ExtraBold.ttf', '800'),
  poppins: font('Poppins', 'Poppins', 'Poppins ExtraBold', 'Poppins-ExtraBold.ttf', '800'),
  anton: font('Anton', 'Anton', 'Anton', 'Anton-Regular.ttf', '400'),
  bebas: font('Bebas Neue', 'Bebas Neue', 'Bebas Neue', 'BebasNeue-Regular.ttf', '400'),
  archivo: font('Archivo Black', 'Archivo Black', 'Archivo Black', 'ArchivoBlack-Regular.ttf', '900'),
  dmserif: font(
    'DM Serif Display',
    'DM Serif Display',
    'DM Serif Display',
    'DMSerifDisplay-Italic.ttf',
    '400',
    'italic',
  ),
  caveat: font('Caveat', 'Caveat', 'Caveat', 'Caveat-Bold.ttf', '700'),
  inter: font('Inter Black', 'Inter', 'Inter Black', 'Inter-Black.ttf', '900'),
  montserratblack: font('Montserrat Black', 'Montserrat', 'Montserrat Black', 'Montserrat-Black.ttf', '900'),
  poppinsblack: font('Poppins Black', 'Poppins', 'Poppins Black', 'Poppins-Black.ttf', '900'),
  bangers: font('Bangers', 'Bangers', 'Bangers', 'Bangers-Regular.ttf', '400'),
  luckiest: font('Luckiest Guy', 'Luckiest Guy', 'Luckiest Guy', 'LuckiestGuy-Regular.ttf', '400'),
  instrument: font(
    'Instrument Serif',
    'Instrument Serif',
    'Instrument Serif',
    'InstrumentSerif-Italic.ttf',
    '400',
    'italic',
  ),
  redditsans: font('Reddit Sans', 'Reddit Sans', 'Reddit Sans Black', 'RedditSans-Black.ttf', '900'),
};

export const PRESET_FONT_LIST: readonly PresetFont[] = Object.values(PRESET_FONTS);
export const PRESET_FONT_FILES: readonly string[] = PRESET_FONT_LIST.map(({ file }) => file);

export const isPresetFontKey = (value: unknown): value is PresetFontKey =>
  typeof value === 'string' && Object.hasOwn(PRESET_FONTS, value);

/** A family as a page registers it. */
export interface FontFace {
  family: string;
  weight?: string;
  style?: string;
}

/** Names one registered face: a page registers each only once. */
export const faceKey = ({ family, weight = 'normal', style = 'normal' }: FontFace): string =>
  `${family}|${weight}|${style}`;

/** A preset file answers to its family at its weight, and to the name written inside it. */
export function presetFaces({ cssFamily, internalFamily, weight, style }: PresetFont): FontFace[] {
  const slant = style && { style };
  const faces: FontFace[] = [{ family: cssFamily, weight, ...slant }];
  if (internalFamily !== cssFamily) faces.push({ family: internalFamily, ...slant });
  return faces;
}
