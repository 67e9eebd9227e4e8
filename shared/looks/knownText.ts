import type { CaptionLook, TitleLook } from '../records/looks.ts';
import { CAPTION_FIELDS, type Fields, TITLE_FIELDS } from './textLookFields.ts';

/** A copy without those of the given fields whose value can't be drawn. */
function keepKnown<Look extends object>(
  look: Look,
  fields: Fields<Look>,
  keys: readonly (keyof Look)[],
): Look {
  const copy = { ...look };
  for (const key of keys) if (fields[key].read(copy[key], undefined) === undefined) delete copy[key];
  return copy;
}

/** Drops the choices that this version doesn't know; fills nothing in. */
export const knownText = (
  caption: CaptionLook,
  title: TitleLook,
): { caption: CaptionLook; title: TitleLook } => ({
  caption: keepKnown(caption, CAPTION_FIELDS, ['shadow', 'karaokeStyle', 'anim', 'markerStroke']),
  title: keepKnown(title, TITLE_FIELDS, ['shadow', 'anim', 'prefix', 'wordSpacingEm']),
});
