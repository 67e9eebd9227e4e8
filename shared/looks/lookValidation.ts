import type { CaptionLook } from '../records/looks.ts';

const AUDIO_EXT: readonly string[] = ['mp3', 'm4a', 'aac', 'wav'];
const IMAGE_EXT: readonly string[] = ['png', 'webp', 'jpg', 'jpeg'];

export const HEX_COLOUR = /^#?[0-9a-f]{3,8}$/i;

/** Colours that a look can't do without. */
export const REQUIRED_COLOURS: Readonly<Pick<CaptionLook, 'textHex' | 'strokeHex' | 'bgHex' | 'karaokeHex'>> =
  { textHex: '#FFFFFF', strokeHex: '#000000', bgHex: '#000000', karaokeHex: '#00E5FF' };

/**
 * Numbers that are written into a style as they are, with the ranges in which the editor sets them: far outside
 * these, text is drawn over the whole picture or not at all.
 */
export const CSS_NUMBERS = {
  tiltDeg: [-360, 360],
  trackingEm: [0, 0.5],
  karaokeScale: [1, 2.5],
  emphasisScale: [0.8, 2.5],
  bgPadEm: [0, 0.8],
  bgRadiusEm: [0, 1.5],
  lineHeightEm: [0.9, 2.2],
} as const;

const hasExt = (path: string, extensions: readonly string[]): boolean =>
  extensions.includes(path.slice(path.lastIndexOf('.') + 1).toLowerCase());

export const hasAudioExt = (path: string): boolean => hasExt(path, AUDIO_EXT);
export const hasImageExt = (path: string): boolean => hasExt(path, IMAGE_EXT);

/** Opening a network path would send the user's system credentials to that server. */
export const isUncPath = (path: string): boolean => /^[\\/]{2}/.test(path);

/** A family name stands in double quotes in a style. */
export const isSafeFamily = (family: unknown): family is string =>
  typeof family === 'string' && !/["\\\u0000-\u001f\u007f]/.test(family);

/** Where a look names a downloaded or imported family and its file. */
export const FONT_PAIRS = [
  ['fontFamily', 'fontFile'],
  ['emphasisFontFamily', 'emphasisFontFile'],
] as const;
