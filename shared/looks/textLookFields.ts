import { clamp } from '../general/clamp.ts';
import { isBool, isNum, isStr } from '../general/typeGuards.ts';
import {
  ALIGNS,
  ANIM_KEYS,
  BLEND_MODES,
  CASE_MODES,
  type CaptionLook,
  KARAOKE_STYLE_KEYS,
  SHADOW_KEYS,
  type TextLook,
  TITLE_ANIM_KEYS,
  TITLE_INTENSITIES,
  TITLE_MODES,
  type TitleLook,
} from '../records/looks.ts';
import {
  isOneOf,
  SIZE_MAX,
  SIZE_MIN,
  STROKE_WIDTH_MAX,
  TITLE_PREFIX_MAX,
  TITLE_WORD_SPACING_MAX_EM,
  WORDS_PER_CAPTION_MAX,
} from './lookKeys.ts';
import { isHexColour, isSafeFamily } from './lookValidation.ts';
import { safePosition } from './safePosition.ts';

interface Field {
  /** A value from outside as it may be drawn, or undefined where it can't be; `standard` is the default look's. */
  read(value: unknown, standard: unknown): unknown;
}

/** A number, and the range in which the editor sets it. */
export interface RangeField extends Field {
  min: number;
  max: number;
}

export type Fields<Look> = { readonly [Key in keyof Required<Look>]: Field };

const passing = (test: (value: unknown) => boolean): Field => ({
  read: (value) => (test(value) ? value : undefined),
});

const oneOf = (choices: readonly string[]): Field => passing((value) => isOneOf(value, choices));

/** Far outside its range, text is drawn over the whole picture or not at all. `outer` is for looks from outside. */
const range = (min: number, max: number, outer = { min, max }): RangeField => ({
  min,
  max,
  read: (value) => (isNum(value) ? clamp(value, outer.min, outer.max) : undefined),
});

/** For what a look can't be drawn without. */
const needed = <Kind extends Field>(field: Kind): Kind => ({
  ...field,
  read: (value: unknown, standard: unknown) => field.read(value, standard) ?? standard,
});

const flag = passing(isBool);
const text = passing(isStr);
const colour = passing(isHexColour);
const family = passing(isSafeFamily);

/**
 * Every field that captions and titles share. A field that stands here comes along with a saved style, is tested
 * when it comes from outside, and gives its slider the range that the export takes.
 */
export const TEXT_FIELDS = {
  // A font that this version doesn't know is drawn as the default.
  font: text,
  fontFamily: family,
  fontFile: text,
  textHex: needed(colour),
  strokeOn: flag,
  strokeHex: needed(colour),
  strokeWidth: needed(range(0, STROKE_WIDTH_MAX)),
  bgOn: flag,
  bgHex: needed(colour),
  bgOpacity: needed(range(0, 1)),
  // An extruded shadow doubles its work with every step in size: a few hundred pixels stop the page for minutes.
  size: needed(range(SIZE_MIN, SIZE_MAX, { min: 0, max: SIZE_MAX })),
  position: { read: safePosition },
  emojiOn: flag,
  emphasisOn: flag,
  emphasisFont: text,
  emphasisFontFamily: family,
  emphasisFontFile: text,
  emphasisHex: colour,
  emphasisScale: range(0.8, 2.5),
  emphasisUnderline: flag,
  blend: oneOf(BLEND_MODES),
  caseMode: oneOf(CASE_MODES),
  shadow: oneOf(SHADOW_KEYS),
  shadowHex: colour,
  tiltDeg: range(-10, 10, { min: -360, max: 360 }),
  trackingEm: range(0, 0.5),
  accentOn: flag,
  accentHex: colour,
  bgStyle: oneOf(['line']),
  bgRadiusEm: range(0, 1.5),
  bgPadEm: range(0, 0.8),
  lineHeightEm: range(0.9, 2.2),
  align: oneOf(ALIGNS),
} satisfies Fields<TextLook>;

export const CAPTION_FIELDS = {
  ...TEXT_FIELDS,
  enabled: flag,
  karaoke: flag,
  karaokeHex: needed(colour),
  karaokeStyle: oneOf(KARAOKE_STYLE_KEYS),
  karaokeBgHex: colour,
  karaokeScale: range(1, 2.5),
  markerStroke: flag,
  anim: oneOf(ANIM_KEYS),
  // An infinite count would give no captions at all, and a huge one the whole transcript as a single line.
  wordsPerCaption: {
    read: (count) => (isNum(count) && count >= 1 ? Math.min(count, WORDS_PER_CAPTION_MAX) : undefined),
  },
} satisfies Fields<CaptionLook>;

/** What a title says and whether it shows: no style changes that. */
const TITLE_CONTENT = {
  enabled: flag,
  text: { read: (value) => (isStr(value) ? value : '') },
  mode: oneOf(TITLE_MODES),
  intensity: oneOf(TITLE_INTENSITIES),
} satisfies Partial<Fields<TitleLook>>;

export type TitleExtra = Exclude<keyof TitleLook, keyof TextLook | keyof typeof TITLE_CONTENT>;

/** How a title looks beyond what captions have too. */
export const TITLE_EXTRAS: Fields<Pick<TitleLook, TitleExtra>> = {
  anim: oneOf(TITLE_ANIM_KEYS),
  prefix: passing((value) => isStr(value) && value.length <= TITLE_PREFIX_MAX),
  wordSpacingEm: passing((value) => isNum(value) && value >= 0 && value <= TITLE_WORD_SPACING_MAX_EM),
};

export const TITLE_FIELDS: Fields<TitleLook> = { ...TEXT_FIELDS, ...TITLE_CONTENT, ...TITLE_EXTRAS };
