import type { CaptionLook, KaraokeStyle } from '../records/looks.ts';

export const karaokeStyleOf = (look: Pick<CaptionLook, 'karaokeStyle'>): KaraokeStyle =>
  look.karaokeStyle ?? 'colour';

/** Whether the spoken word's highlight is drawn from left to right. */
export const karaokeWipes = (look: Pick<CaptionLook, 'karaoke' | 'karaokeStyle'>): boolean =>
  look.karaoke && karaokeStyleOf(look) === 'highlighter';
