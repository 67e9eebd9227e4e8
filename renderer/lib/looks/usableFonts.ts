import { FONT_PAIRS } from '../../../shared/looks/lookValidation.ts';
import type { CaptionLook, TextLook, TitleLook } from '../../../shared/records/looks.ts';

export interface FontIo {
  /** Fetches a family from the web-font service; fails when it can't. */
  loadFont(family: string): Promise<{ fontName: string; file: string }>;
  /** Whether this machine can read that font file. */
  fontAllowed(file: string): Promise<boolean>;
}

interface Texts {
  caption: CaptionLook;
  title: TitleLook;
}

/** The look with the fonts that came for `asked`, except where another font was chosen since. */
export function withFetchedFonts<T extends TextLook>(look: T, asked: TextLook, usable: TextLook): T {
  let result = look;
  for (const pair of FONT_PAIRS) {
    const isFetched = pair.some((key) => asked[key] !== usable[key]);
    if (!isFetched || pair.some((key) => look[key] !== asked[key])) continue;
    result = { ...result };
    for (const key of pair)
      if (usable[key] === undefined) delete result[key];
      else result[key] = usable[key];
  }
  return result;
}

/**
 * Looks made elsewhere name font files of that machine. A family whose file isn't here is fetched again by its name,
 * and one that can't be had goes, as an export fails over a font that it can't read. Looks without such a family come
 * back as the same objects; `failed` tells that one went.
 */
export async function usableFonts(
  { caption, title }: Texts,
  io: FontIo,
): Promise<Texts & { failed: boolean }> {
  let failed = false;
  const fetched = new Map<string, Promise<{ fontName: string; file: string } | null>>();
  const fetchOnce = (family: string) => {
    const known = fetched.get(family) ?? io.loadFont(family).catch(() => null);
    fetched.set(family, known);
    return known;
  };

  async function usable<T extends TextLook>(look: T): Promise<T> {
    let result = look;
    for (const [familyKey, fileKey] of FONT_PAIRS) {
      const { [familyKey]: family, [fileKey]: file } = look;
      if (!file || (family && (await io.fontAllowed(file)))) continue;
      const found = family ? await fetchOnce(family) : null;
      result = { ...result };
      if (found) {
        result[familyKey] = found.fontName;
        result[fileKey] = found.file;
      } else {
        failed = true;
        delete result[familyKey];
        delete result[fileKey];
      }
    }
    return result;
  }

  return { caption: await usable(caption), title: await usable(title), failed };
}
