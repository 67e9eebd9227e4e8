import type { CaptionLook, TitleLook } from '../records/looks.ts';
import {
  ANIM_KEYS,
  isOneOf,
  KARAOKE_STYLE_KEYS,
  SHADOW_KEYS,
  TITLE_ANIM_KEYS,
  TITLE_PREFIX_MAX,
  TITLE_WORD_SPACING_MAX_EM,
} from './lookKeys.ts';

type Tests<T> = { [K in keyof T]?: (value: unknown) => boolean };

/** A copy without the present keys whose value fails its test. */
function keepKnown<T extends object>(look: T, tests: Tests<T>): T {
  const copy = { ...look };
  for (const key of Object.keys(tests) as (keyof T)[])
    if (key in copy && !tests[key]!(copy[key])) delete copy[key];
  return copy;
}

const isShadow = (value: unknown) => isOneOf(value, SHADOW_KEYS);

const CAPTION_TESTS: Tests<CaptionLook> = {
  shadow: isShadow,
  karaokeStyle: (value) => isOneOf(value, KARAOKE_STYLE_KEYS),
  anim: (value) => isOneOf(value, ANIM_KEYS),
  markerStroke: (value) => typeof value === 'boolean',
};

const TITLE_TESTS: Tests<TitleLook> = {
  shadow: isShadow,
  anim: (value) => isOneOf(value, TITLE_ANIM_KEYS),
  prefix: (value) => typeof value === 'string' && value.length <= TITLE_PREFIX_MAX,
  wordSpacingEm: (value) => typeof value === 'number' && value >= 0 && value <= TITLE_WORD_SPACING_MAX_EM,
};

/** Drops the choices that this version doesn't know; fills nothing in. */
export const knownText = (
  caption: CaptionLook,
  title: TitleLook,
): { caption: CaptionLook; title: TitleLook } => ({
  caption: keepKnown(caption, CAPTION_TESTS),
  title: keepKnown(title, TITLE_TESTS),
});
