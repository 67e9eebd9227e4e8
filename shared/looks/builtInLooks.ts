import { clamp } from '../general/clamp.ts';
import type { CaptionLook, PresetConfig, PresetFontKey, StylePreset, TitleLook } from '../records/looks.ts';
import { title0, wm0 } from './defaultLooks.ts';
import { karaokeStyleOf } from './karaoke.ts';
import { SIZE_MAX, SIZE_MIN } from './lookKeys.ts';
import { lookOf } from './lookOf.ts';

/** A built-in look: what differs from `TEMPLATE_BASE`, and from the title that follows from the caption. */
interface LookSpec {
  name: string;
  font: PresetFontKey;
  /** Colour of the spoken word. */
  hex: string;
  caption?: Partial<CaptionLook>;
  title?: Partial<TitleLook>;
  /** The look also sets where its caption and title stand. */
  placesItself?: true;
}

const TEMPLATE_BASE: Omit<CaptionLook, 'font' | 'karaokeHex'> = {
  karaoke: true,
  textHex: '#FFFFFF',
  strokeOn: false,
  strokeHex: '#000000',
  strokeWidth: 6,
  bgOn: false,
  bgHex: '#000000',
  bgOpacity: 0,
  size: 62,
  position: { cx: 0.5, cy: 0.83 },
  anim: 'none',
  emojiOn: false,
  shadow: 'lift',
};

const SERIF_KEY: PresetFontKey = 'instrument';
/** A serif's letters are small for their size: what makes them as tall as those of the other looks. */
const SERIF_FIT: Partial<Record<PresetFontKey, number>> = { instrument: 88, dmserif: 74 };

/** The titles of the default looks are this much larger than their captions. */
const TITLE_SIZE_RATIO = 76 / 62;

const specsWith = (serif: PresetFontKey): LookSpec[] => [
  {
    name: 'Studio',
    font: 'inter',
    hex: '#FFFFFF',
    caption: { size: 60, textHex: '#D3D7DE', anim: 'fade' },
    title: { textHex: '#FFFFFF', emphasisOn: false },
  },
  {
    name: 'Heavy',
    font: 'montserratblack',
    hex: '#FFE500',
    caption: { size: 64, caseMode: 'upper', strokeOn: true, strokeWidth: 7, anim: 'pop', emojiOn: true },
  },
  {
    name: 'Crisp',
    font: 'poppins',
    hex: '#5CFFB8',
    caption: { size: 56, caseMode: 'upper', wordsPerCaption: 3, anim: 'rise' },
  },
  {
    name: 'Block',
    font: 'poppinsblack',
    hex: '#FFFFFF',
    caption: {
      size: 58,
      caseMode: 'upper',
      trackingEm: 0.02,
      karaokeStyle: 'box',
      karaokeBgHex: '#7C5CFF',
      anim: 'pop',
    },
    title: { emphasisOn: true, emphasisHex: '#7C5CFF' },
  },
  {
    name: 'Marker',
    font: 'montserratblack',
    hex: '#0E0E0E',
    caption: {
      size: 60,
      caseMode: 'upper',
      karaokeStyle: 'highlighter',
      karaokeBgHex: '#FFE81F',
      markerStroke: true,
    },
  },
  {
    name: 'Underline',
    font: 'montserratblack',
    hex: '#FFFFFF',
    caption: { size: 56, karaokeStyle: 'underline', karaokeBgHex: '#FF3D7F', anim: 'rise' },
  },
  {
    name: 'Soft',
    font: 'inter',
    hex: '#111111',
    caption: {
      size: 50,
      textHex: '#8C9099',
      bgOn: true,
      bgHex: '#F1F2F4',
      bgOpacity: 1,
      bgRadiusEm: 0.3,
      bgPadEm: 0.2,
      shadow: 'none',
      anim: 'rise',
    },
  },
  {
    name: 'Subtitle',
    font: 'inter',
    hex: '#FFFFFF',
    caption: {
      size: 48,
      karaoke: false,
      bgOn: true,
      bgHex: '#000000',
      bgOpacity: 0.62,
      bgRadiusEm: 0.24,
      bgPadEm: 0.16,
      shadow: 'none',
      anim: 'fade',
    },
  },
  {
    name: 'Bubble',
    font: 'poppinsblack',
    hex: '#FFFFFF',
    caption: {
      size: 46,
      karaoke: false,
      bgOn: true,
      bgHex: '#0A84FF',
      bgOpacity: 1,
      bgStyle: 'line',
      bgRadiusEm: 0.9,
      bgPadEm: 0.24,
      lineHeightEm: 1.62,
      align: 'left',
      shadow: 'none',
      anim: 'rise',
    },
  },
  {
    name: 'Editorial',
    font: 'inter',
    hex: '#FFFFFF',
    caption: {
      size: 58,
      karaoke: false,
      emphasisOn: true,
      emphasisFont: serif,
      emphasisScale: 2,
      anim: 'blur',
    },
  },
  {
    name: 'Elegant',
    font: serif,
    hex: '#FFC95E',
    caption: { size: SERIF_FIT[serif] ?? 74, anim: 'blur' },
  },
  {
    name: 'Tall',
    font: 'anton',
    hex: '#3DDCFF',
    caption: { size: 92, wordsPerCaption: 2, anim: 'pop' },
  },
  {
    name: 'Focus',
    font: 'montserratblack',
    hex: '#FFFFFF',
    caption: {
      size: 118,
      karaoke: false,
      wordsPerCaption: 1,
      caseMode: 'upper',
      strokeOn: true,
      strokeWidth: 9,
    },
    title: { size: 80 },
  },
  {
    name: 'Comic',
    font: 'bangers',
    hex: '#FFE500',
    caption: {
      size: 86,
      wordsPerCaption: 3,
      tiltDeg: -3,
      strokeOn: true,
      strokeWidth: 6,
      shadow: 'hard',
      shadowHex: '#E8202A',
      anim: 'bounce',
      emojiOn: true,
    },
  },
  {
    name: 'Chunky',
    font: 'luckiest',
    hex: '#FF9F1C',
    caption: {
      size: 60,
      strokeOn: true,
      strokeWidth: 7,
      karaokeStyle: 'scale',
      karaokeScale: 1.14,
      anim: 'pop',
    },
  },
  {
    name: 'Minimal',
    font: 'bebas',
    hex: '#FFFFFF',
    caption: { size: 56, karaoke: false, trackingEm: 0.16, anim: 'fade' },
  },
  {
    name: 'Skyline',
    font: 'redditsans',
    hex: '#FFFFFF',
    caption: {
      size: 46,
      karaoke: false,
      wordsPerCaption: 1,
      caseMode: 'upper',
      strokeOn: true,
      strokeWidth: 7.4,
      shadow: 'extrude',
      shadowHex: '#000000',
      position: { cx: 0.5, cy: 0.802 },
      anim: 'hop',
    },
    title: {
      size: 45,
      strokeWidth: 7.2,
      position: { cx: 0.5, cy: 0.182 },
      tiltDeg: -1,
      anim: 'typewriter',
      prefix: '📍',
      wordSpacingEm: 0.13,
    },
    placesItself: true,
  },
];

const SIGNED_SPECS: readonly LookSpec[] = specsWith(SERIF_KEY);

/** The colour that stands for the spoken word, where it differs from the text's. */
function titleEmphasis(caption: CaptionLook): Partial<TitleLook> {
  if (!caption.karaoke || caption.emphasisOn) return {};
  const painted = ['highlighter', 'underline', 'outline'].includes(karaokeStyleOf(caption));
  const hex = (painted && caption.karaokeBgHex) || caption.karaokeHex;
  if (!hex || hex.toLowerCase() === caption.textHex.toLowerCase()) return {};
  return { emphasisOn: true, emphasisHex: hex };
}

/** The title that goes with a caption look. */
export const titleLookFor = (caption: CaptionLook, override: Partial<TitleLook> = {}): TitleLook => ({
  ...title0(),
  ...lookOf(caption),
  size: clamp(Math.floor(caption.size * TITLE_SIZE_RATIO + 0.5), SIZE_MIN, SIZE_MAX),
  emojiOn: false,
  ...titleEmphasis(caption),
  ...override,
});

function templateConfig(spec: LookSpec): PresetConfig {
  const caption: CaptionLook = {
    ...TEMPLATE_BASE,
    position: { ...TEMPLATE_BASE.position },
    font: spec.font,
    karaokeHex: spec.hex,
    ...spec.caption,
  };
  return {
    style: spec.name,
    caption,
    title: titleLookFor(caption, spec.title),
    watermark: wm0(),
    music: null,
  };
}

/** The built-in styles, in the order of their cards. */
export const TEMPLATES: readonly StylePreset[] = SIGNED_SPECS.map((spec) => ({
  name: spec.name,
  config: templateConfig(spec),
}));

export const placesItself = (name: string): boolean =>
  SIGNED_SPECS.some((spec) => spec.name === name && spec.placesItself === true);

/** The look that every new page starts with. */
export const NEW_PROJECT_LOOK = 'Studio';
