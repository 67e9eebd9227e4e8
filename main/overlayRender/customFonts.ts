import type { TextLook } from '../../shared/records/looks.ts';
import type { OverlayRequest } from '../../shared/records/overlays.ts';

export interface CustomFont {
  family: string;
  file: string;
}

/** The downloaded and imported fonts that the looks name, each pair of family and file once. */
export function collectCustomFonts({ outputs }: OverlayRequest): CustomFont[] {
  const fonts = new Map<string, CustomFont>();
  const add = (family?: string, file?: string) => {
    if (family && file) fonts.set(`${family} ${file}`, { family, file });
  };
  for (const { title, streetTitle, caption } of outputs)
    for (const look of [title?.style, streetTitle?.style, caption.style] as (TextLook | undefined)[]) {
      add(look?.fontFamily, look?.fontFile);
      add(look?.emphasisFontFamily, look?.emphasisFontFile);
    }
  return [...fonts.values()];
}
