import type { DialogFilter } from '../../desktop/types.ts';
import { AUDIO_EXTS, IMAGE_EXT } from './extensions.ts';

/** Some systems' dialogs compare extensions letter by letter. */
const eitherCase = (extensions: Iterable<string>): string[] =>
  [...extensions].flatMap((extension) => [extension, extension.toUpperCase()]);

export const VIDEO_DIALOG_FILTERS: DialogFilter[] = [
  { name: 'Video', extensions: ['mp4', 'mov', 'm4v', 'mkv', 'webm', 'avi'] },
  { name: 'All files', extensions: ['*'] },
];
export const IMAGE_DIALOG_FILTERS: DialogFilter[] = [{ name: 'Image', extensions: eitherCase(IMAGE_EXT) }];
export const AUDIO_DIALOG_FILTERS: DialogFilter[] = [{ name: 'Audio', extensions: eitherCase(AUDIO_EXTS) }];
export const FONT_DIALOG_FILTERS: DialogFilter[] = [
  { name: 'Font', extensions: eitherCase(['ttf', 'otf', 'ttc']) },
];
