import type { PeopleCount, PunchAmount, PunchRhythm, TrackingMode } from './framing.ts';
import type { TightenLevel } from './renderJob.ts';

/** The centre of a box as fractions of the frame. */
export interface Position {
  cx: number;
  cy: number;
}

export type PresetFontKey =
  | 'classic'
  | 'poppins'
  | 'anton'
  | 'bebas'
  | 'archivo'
  | 'dmserif'
  | 'caveat'
  | 'inter'
  | 'montserratblack'
  | 'poppinsblack'
  | 'bangers'
  | 'luckiest'
  | 'instrument'
  | 'redditsans';

type CaseMode = 'none' | 'upper' | 'lower';
export type ShadowKey = 'soft' | 'hard' | 'lift' | 'extrude' | 'none';
type BlendMode = 'none' | 'difference';
export type TextAlign = 'left' | 'center' | 'right';
export type KaraokeStyle = 'colour' | 'highlighter' | 'underline' | 'outline' | 'scale' | 'box';
export type CaptionAnim = 'none' | 'pop' | 'hop' | 'bounce' | 'rise' | 'fade' | 'blur';
export type TitleAnim = 'none' | 'typewriter';

/**
 * What captions and titles share. Lengths are pixels of the 1080×1920 frame, `…Em` values multiples of the font
 * size, colours "#RRGGBB". An absent key has a meaning of its own; nothing fills it in.
 */
export interface TextLook {
  font: PresetFontKey;
  fontFamily?: string;
  fontFile?: string;
  textHex: string;
  strokeOn: boolean;
  strokeHex: string;
  strokeWidth: number;
  bgOn: boolean;
  bgHex: string;
  bgOpacity: number;
  size: number;
  position: Position;
  emojiOn?: boolean;
  emphasisOn?: boolean;
  emphasisFont?: PresetFontKey;
  emphasisFontFamily?: string;
  emphasisFontFile?: string;
  emphasisHex?: string;
  emphasisScale?: number;
  emphasisUnderline?: boolean;
  blend?: BlendMode;
  caseMode?: CaseMode;
  shadow?: ShadowKey;
  shadowHex?: string;
  tiltDeg?: number;
  trackingEm?: number;
  accentOn?: boolean;
  accentHex?: string;
  bgStyle?: 'line';
  bgRadiusEm?: number;
  bgPadEm?: number;
  lineHeightEm?: number;
  align?: TextAlign;
}

export interface CaptionLook extends TextLook {
  enabled?: boolean;
  karaoke: boolean;
  karaokeHex: string;
  karaokeStyle?: KaraokeStyle;
  karaokeBgHex?: string;
  karaokeScale?: number;
  markerStroke?: boolean;
  anim: CaptionAnim;
  wordsPerCaption?: number;
}

export type TitleMode = 'ai' | 'user';
export type TitleIntensity = 'accurate' | 'exaggerated' | 'super';

export interface TitleLook extends TextLook {
  enabled: boolean;
  text: string;
  mode: TitleMode;
  intensity: TitleIntensity;
  anim?: TitleAnim;
  prefix?: string;
  wordSpacingEm?: number;
}

export interface WatermarkLook {
  on: boolean;
  text: string;
  png: string | null;
  position: Position;
  opacity: number;
  scale: number;
}

export type FillMode = 'normal' | 'multiply' | 'screen' | 'overlay';
export type PicturePreset = 'none' | 'darken' | 'moody' | 'warm' | 'cool' | 'bw' | 'pop';

export interface PictureFill {
  on: boolean;
  hex: string;
  opacity: number;
  mode: FillMode;
}

export interface PictureBackdrop {
  on: boolean;
  strength: number;
  size: number;
}

/** The grade of the picture under the overlays. */
export interface PictureLook {
  exposure: number;
  contrast: number;
  saturation: number;
  fill: PictureFill;
  backdrop: PictureBackdrop;
  preset?: PicturePreset;
}

export interface Music {
  /** Path of an audio file. */
  track: string;
  /** 0 to 0.5 */
  volume: number;
}

/** One style as it is saved, shared and applied. */
export interface PresetConfig {
  /** Name of the look. */
  style: string;
  caption: CaptionLook;
  title: TitleLook;
  watermark: WatermarkLook;
  music: Music | null;
  /** Written as false, never read. */
  voiceover?: boolean;
  speakerTracking?: boolean;
  trackingMode?: TrackingMode;
  peopleCount?: PeopleCount;
  /** Name of the title's look where it differs from `style`. */
  titleLook?: string;
}

export interface StylePreset {
  name: string;
  config: PresetConfig;
}

/** The look of one mode, as a project file keeps it. */
export interface ProjectLook {
  style: string;
  titleLook?: string;
  caption: CaptionLook;
  title: TitleLook;
  watermark: WatermarkLook;
  music: Music | null;
  pictureLook: PictureLook;
  tighten: TightenLevel;
  slowZoom: boolean;
  speakerTracking: boolean;
  trackingMode: TrackingMode;
  peopleCount: PeopleCount;
  punchAmount: PunchAmount;
  punchRhythm: PunchRhythm;
}
