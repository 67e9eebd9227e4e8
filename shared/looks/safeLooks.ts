import { hasAudioExt, hasImageExt } from '../media/extensions.ts';
import type {
  CaptionLook,
  Music,
  PresetConfig,
  TextLook,
  TitleLook,
  WatermarkLook,
} from '../records/looks.ts';
import { caption0, MUSIC_VOLUME, title0, wm0 } from './defaultLooks.ts';
import { MUSIC_VOLUME_MAX, WM_SCALE_MAX, WM_SCALE_MIN } from './lookKeys.ts';
import { FONT_PAIRS, isUncPath } from './lookValidation.ts';
import { numberWithin } from './numberWithin.ts';
import { safePosition } from './safePosition.ts';
import { CAPTION_FIELDS, type Fields, TITLE_FIELDS } from './textLookFields.ts';

/** A copy whose every field can be drawn. What this version doesn't know stays: a newer one may read the file. */
function safeFields<Look extends TextLook>(look: Look, fields: Fields<Look>, standard: Look): Look {
  const copy = { ...look };
  for (const key of Object.keys(fields) as (keyof Look)[]) {
    const value = fields[key].read(look[key], standard[key]);
    if (value === undefined) delete copy[key];
    else copy[key] = value as Look[typeof key];
  }
  // A family without its file, or a file without its family, would fail every export.
  for (const pair of FONT_PAIRS) {
    const isBroken = pair.some((key) => look[key] && !copy[key]);
    for (const key of isBroken ? pair : []) delete copy[key];
  }
  return copy;
}

/** The one gate for caption and title looks from outside: project files, share codes, the account's styles. */
export const safeText = (
  caption: CaptionLook,
  title: TitleLook,
): { caption: CaptionLook; title: TitleLook } => ({
  caption: safeFields(caption, CAPTION_FIELDS, caption0()),
  title: safeFields(title, TITLE_FIELDS, title0()),
});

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
