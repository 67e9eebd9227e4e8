import type { TextLook } from '../../shared/records/looks.ts';
import type { OverlayRequest } from '../../shared/records/overlays.ts';

export interface CustomFont {
  family: string;
  file: string;
}

/** The downloaded and imported fonts that the looks name; of two files for one family, the first is drawn. */
export function collectCustomFonts({ outputs }: OverlayRequest): CustomFont[] {
  const files = new Map<string, string>();
  const add = (family?: string, file?: string) => {
    if (family && file && !files.has(family)) files.set(family, file);
  };
  for (const { title, streetTitle, caption } of outputs)
    for (const look of [title?.style, streetTitle?.style, caption.style] as (TextLook | undefined)[]) {
      add(look?.fontFamily, look?.fontFile);
      add(look?.emphasisFontFamily, look?.emphasisFontFile);
    }
  return [...files].map(([family, file]) => ({ family, file }));
}
