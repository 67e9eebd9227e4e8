import { hasMediaExt } from '../../shared/media/hasMediaExt.ts';

export const AUDIO_EXTS: ReadonlySet<string> = new Set(['mp3', 'm4a', 'aac', 'wav']);
export const IMAGE_EXT: ReadonlySet<string> = new Set(['png', 'webp', 'jpg', 'jpeg']);
/** What the page may ask the system to open. */
export const OPENABLE_EXT: ReadonlySet<string> = new Set(['mp4', 'm4v', 'mov', 'json', 'txt']);
/** A video beside which a clip's metadata may be written. */
export const VIDEO_EXT = /\.(mp4|mov|mkv|webm|m4v)$/i;

/** The text after the last full stop, lower-cased; a path without one counts whole. */
export const extensionOf = (path: string): string => path.slice(path.lastIndexOf('.') + 1).toLowerCase();

export const hasAudioExt = (path: string): boolean => AUDIO_EXTS.has(extensionOf(path));
export const hasPlayableExt = (path: string): boolean => hasMediaExt(path) || hasAudioExt(path);
export const hasImageExt = (path: string): boolean => IMAGE_EXT.has(extensionOf(path));
