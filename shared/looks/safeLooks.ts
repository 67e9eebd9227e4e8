import type {
  CaptionLook,
  Music,
  Position,
  PresetConfig,
  TextLook,
  TitleLook,
  WatermarkLook,
} from '../records/looks.ts';
import { caption0, title0, wm0 } from './defaultLooks.ts';
import { knownText } from './knownText.ts';
import { ALIGNS, isOneOf, isPlainObj, SIZE_MAX } from './lookKeys.ts';
import {
  CSS_NUMBERS,
  FONT_PAIRS,
  HEX_COLOUR,
  hasAudioExt,
  hasImageExt,
  isSafeFamily,
  isUncPath,
  REQUIRED_COLOURS,
} from './lookTests.ts';

const isFiniteNumber = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value);

const numberOr = (value: unknown, fallback: number): number => (isFiniteNumber(value) ? value : fallback);

const safePosition = (value: unknown, fallback: Position): Position =>
  isPlainObj(value) && isFiniteNumber(value.cx) && isFiniteNumber(value.cy)
    ? (value as unknown as Position)
    : fallback;

/** A copy in which no value can say more in a stylesheet than its own colour, number or alignment. */
export function dropCraftedCss<T extends TextLook>(look: T, defaults: TextLook): T {
  const copy = { ...look } as Record<string, unknown>;
  for (const key of Object.keys(copy)) {
    if (!key.endsWith('Hex')) continue;
    const value = copy[key];
    if (typeof value === 'string' && HEX_COLOUR.test(value)) continue;
    if (key in REQUIRED_COLOURS) copy[key] = REQUIRED_COLOURS[key as keyof typeof REQUIRED_COLOURS];
    else delete copy[key];
  }
  for (const key of CSS_NUMBERS) if (key in copy && !isFiniteNumber(copy[key])) delete copy[key];
  if ('align' in copy && !isOneOf(copy.align, ALIGNS)) delete copy.align;
  for (const key of ['size', 'strokeWidth', 'bgOpacity'] as const)
    copy[key] = numberOr(copy[key], defaults[key]);
  // An extruded shadow doubles its work with every step in size: a few hundred pixels stop the page for minutes.
  copy.size = Math.min(SIZE_MAX, copy.size as number);
  copy.position = safePosition(copy.position, defaults.position);
  return copy as unknown as T;
}

/** Without the families that could break out of their quotes; their files go with them. */
export function dropUnsafeFamilies<T extends TextLook>(look: T): T {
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
    caption: dropUnsafeFamilies(dropCraftedCss(known.caption, caption0())),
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
    opacity: numberOr(watermark.opacity, defaults.opacity),
    scale: numberOr(watermark.scale, defaults.scale),
  };
}

const DEFAULT_MUSIC_VOLUME = 0.05;

export const safeMusic = (music: Music | null): Music | null =>
  music && typeof music.track === 'string' && hasAudioExt(music.track)
    ? { ...music, volume: numberOr(music.volume, DEFAULT_MUSIC_VOLUME) }
    : null;

/** A style as it may be drawn and applied, wherever it came from. */
export const withKnownLook = (config: PresetConfig): PresetConfig => ({
  ...config,
  ...safeText(config.caption, config.title),
  watermark: safeWatermark(config.watermark),
  music: safeMusic(config.music),
});
