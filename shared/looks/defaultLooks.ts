import type { CaptionLook, TitleLook, WatermarkLook } from '../records/looks.ts';

export const MUSIC_VOLUME = 0.05;

/** Made afresh on every call, so that no two holders share a record. */
export const caption0 = (): CaptionLook => ({
  font: 'anton',
  karaoke: true,
  karaokeHex: '#00E5FF',
  textHex: '#FFFFFF',
  strokeOn: false,
  strokeHex: '#000000',
  strokeWidth: 6,
  bgOn: true,
  bgHex: '#000000',
  bgOpacity: 0.72,
  size: 62,
  position: { cx: 0.5, cy: 0.83 },
  anim: 'none',
  emojiOn: false,
});

export const title0 = (): TitleLook => ({
  enabled: true,
  text: "You won't believe this",
  font: 'anton',
  textHex: '#FFFFFF',
  strokeOn: false,
  strokeHex: '#000000',
  strokeWidth: 7,
  bgOn: true,
  bgHex: '#000000',
  bgOpacity: 0.72,
  size: 76,
  position: { cx: 0.5, cy: 0.17 },
  mode: 'ai',
  intensity: 'accurate',
});

export const wm0 = (): WatermarkLook => ({
  on: true,
  text: '@yourhandle',
  png: null,
  position: { cx: 0.9, cy: 0.9 },
  opacity: 0.6,
  scale: 1,
});
