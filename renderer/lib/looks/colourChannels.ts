import { DEFAULT_ACCENT, DEFAULT_SHADOW } from '../../../shared/looks/lookKeys.ts';
import type { CaptionLook, TextLook, TitleLook } from '../../../shared/records/looks.ts';

/** A colour that the colour picker edits. */
export type ColourChannel =
  'text' | 'highlight' | 'stroke' | 'bg' | 'karaokeBg' | 'emphasis' | 'accent' | 'shadowCol';

/** The channels of a title; a caption has all of them. */
export const TITLE_CHANNELS: readonly ColourChannel[] = [
  'text',
  'stroke',
  'bg',
  'emphasis',
  'accent',
  'shadowCol',
];

const FIELDS = {
  text: 'textHex',
  highlight: 'karaokeHex',
  stroke: 'strokeHex',
  bg: 'bgHex',
  karaokeBg: 'karaokeBgHex',
  emphasis: 'emphasisHex',
  accent: 'accentHex',
  shadowCol: 'shadowHex',
} as const satisfies Record<ColourChannel, keyof CaptionLook>;

/** The look's field that a channel writes. */
export const channelKey = (channel: ColourChannel): (typeof FIELDS)[ColourChannel] =>
  FIELDS[channel] ?? 'bgHex';

const isCaption = (look: TextLook): look is CaptionLook => 'karaokeHex' in look;

/** The colour that a look shows for a channel. */
export function channelHex(look: CaptionLook | TitleLook, channel: ColourChannel): string {
  switch (channel) {
    case 'highlight':
      return isCaption(look) ? look.karaokeHex : look.textHex;
    case 'karaokeBg':
      return isCaption(look) ? (look.karaokeBgHex ?? look.karaokeHex) : look.textHex;
    case 'emphasis':
      return look.emphasisHex ?? look.textHex;
    case 'accent':
      return look.accentHex ?? DEFAULT_ACCENT;
    case 'shadowCol':
      return look.shadowHex ?? DEFAULT_SHADOW;
    case 'text':
      return look.textHex;
    case 'stroke':
      return look.strokeHex;
    default:
      return look.bgHex;
  }
}
