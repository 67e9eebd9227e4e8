const HEX_COLOUR = /^#?[0-9a-f]{3,8}$/i;

export const isHexColour = (value: unknown): value is string =>
  typeof value === 'string' && HEX_COLOUR.test(value);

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
