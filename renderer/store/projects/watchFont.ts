import { sameValue } from '../../../shared/general/sameValue.ts';
import type { TextLook } from '../../../shared/records/looks.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { lookFor } from './modeLooks.ts';
import { watchWork } from './watchWork.ts';

/** One of the fonts of a look: its texts' own, or that of the emphasised words. */
export interface FontPlace {
  el: 'caption' | 'title';
  field: 'font' | 'emphasisFont';
}

/** A custom family wins over the preset. */
export interface FontValue {
  preset?: TextLook['font'] | undefined;
  family?: string | undefined;
}

export function fontAt({ el, field }: FontPlace, look: Record<FontPlace['el'], TextLook>): FontValue {
  const { [`${field}Family` as const]: family, [field]: preset } = look[el];
  return family ? { family } : { preset: preset ?? (field === 'font' ? 'anton' : undefined) };
}

/** By mode and place: the web font that was asked for last. */
const newest = new Map<string, object>();

/**
 * For a font that takes a while to come. The returned test holds while neither another font nor another style was chosen
 * since, and the mode's work is the same.
 */
export function watchFont(mode: ProjectMode, place: FontPlace): () => boolean {
  const isSameWork = watchWork(mode);
  const chosen = () => {
    const { look } = lookFor(mode);
    return [fontAt(place, look), place.el === 'caption' ? look.style : look.titleLook];
  };
  const [key, noted] = [`${mode} ${place.el} ${place.field}`, chosen()];
  newest.set(key, noted);
  return () => isSameWork() && newest.get(key) === noted && sameValue(chosen(), noted);
}
