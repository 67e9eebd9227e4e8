import { clamp } from '../general/clamp.ts';
import { isNum } from '../general/typeGuards.ts';
import type {
  CaptionLook,
  Music,
  Position,
  PresetConfig,
  TextLook,
  TitleLook,
  WatermarkLook,
} from '../records/looks.ts';
import { caption0, MUSIC_VOLUME, title0, wm0 } from './defaultLooks.ts';
import { knownText } from './knownText.ts';
import {
  ALIGNS,
  isOneOf,
  isPlainObj,
  MUSIC_VOLUME_MAX,
  SIZE_MAX,
  STROKE_WIDTH_MAX,
  WM_SCALE_MAX,
  WM_SCALE_MIN,
  WORDS_PER_CAPTION_MAX,
} from './lookKeys.ts';
import {
  CSS_NUMBERS,
  FONT_PAIRS,
  HEX_COLOUR,
  hasAudioExt,
  hasImageExt,
  isSafeFamily,
  isUncPath,
  REQUIRED_COLOURS,
} from './lookValidation.ts';
import { numberWithin } from './numberWithin.ts';

export function safePosition(value: unknown, fallback: Position): Position {
  const { cx, cy } = isPlainObj(value) ? value : {};
  return { cx: numberWithin(cx, 0, 1, fallback.cx), cy: numberWithin(cy, 0, 1, fallback.cy) };
}

/** A copy that holds only valid colours, numbers and alignments, so that no value can inject CSS. */
function dropCraftedCss<T extends TextLook>(look: T, defaults: TextLook): T {
  const copy = { ...look } as Record<string, unknown>;
  // Also the colours that are missing: without its background's colour a look can't be drawn.
  for (const key of Object.keys({ ...defaults, ...copy })) {
    if (!key.endsWith('Hex')) continue;
    const value = copy[key];
    if (typeof value === 'string' && HEX_COLOUR.test(value)) continue;
    if (key in REQUIRED_COLOURS) copy[key] = REQUIRED_COLOURS[key as keyof typeof REQUIRED_COLOURS];
    else delete copy[key];
  }
  for (const [key, [low, high]] of Object.entries(CSS_NUMBERS)) {
    const value = copy[key];
    if (isNum(value)) copy[key] = clamp(value, low, high);
    else delete copy[key];
  }
  if (!isOneOf(copy.align, ALIGNS)) delete copy.align;
  return {
    ...(copy as T),
    // An extruded shadow doubles its work with every step in size: a few hundred pixels stop the page for minutes.
    size: numberWithin(copy.size, 0, SIZE_MAX, defaults.size),
    strokeWidth: numberWithin(copy.strokeWidth, 0, STROKE_WIDTH_MAX, defaults.strokeWidth),
    bgOpacity: numberWithin(copy.bgOpacity, 0, 1, defaults.bgOpacity),
    position: safePosition(copy.position, defaults.position),
  };
}

/** An infinite count would give no captions at all, and a huge one the whole transcript as a single line. */
const withSafeWordCount = ({ wordsPerCaption: count, ...look }: CaptionLook): CaptionLook =>
  isNum(count) && count >= 1 ? { ...look, wordsPerCaption: Math.min(count, WORDS_PER_CAPTION_MAX) } : look;

/** Without the families that could break out of their quotes; their files go with them. */
function dropUnsafeFamilies<T extends TextLook>(look: T): T {
  const copy = { ...look };
  for (const [family, file] of FONT_PAIRS) {
    if (isSafeFamily(copy[family] ?? '') && typeof (copy[file] ?? '') === 'string') continue;
    delete copy[family];
    delete copy[file];
  }
  return copy;
}

/** The one gate for caption and title looks from outside: project files, share codes, the account's styles. */
export function safeText(caption: CaptionLook, title: TitleLook): { caption: CaptionLook; title: TitleLook } {
  const known = knownText(caption, title);
  const safeTitle = dropUnsafeFamilies(dropCraftedCss(known.title, title0()));
  return {
    caption: dropUnsafeFamilies(dropCraftedCss(withSafeWordCount(known.caption), caption0())),
    title: typeof safeTitle.text === 'string' ? safeTitle : { ...safeTitle, text: '' },
  };
}

export function safeWatermark(watermark: WatermarkLook): WatermarkLook {
  const { png, text } = watermark;
  const defaults = wm0();
  return {
    ...watermark,
    text: typeof text === 'string' ? text : '',
    png: typeof png === 'string' && hasImageExt(png) && !isUncPath(png) ? png : null,
    position: safePosition(watermark.position, defaults.position),
    opacity: numberWithin(watermark.opacity, 0, 1, defaults.opacity),
    scale: numberWithin(watermark.scale, WM_SCALE_MIN, WM_SCALE_MAX, defaults.scale),
  };
}

export const safeMusic = (music: Music | null): Music | null =>
  music && typeof music.track === 'string' && hasAudioExt(music.track)
    ? { ...music, volume: numberWithin(music.volume, 0, MUSIC_VOLUME_MAX, MUSIC_VOLUME) }
    : null;

/** A style as it may be drawn and applied, wherever it came from. */
export const withKnownLook = (config: PresetConfig): PresetConfig => ({
  ...config,
  ...safeText(config.caption, config.title),
  watermark: safeWatermark(config.watermark),
  music: safeMusic(config.music),
});
