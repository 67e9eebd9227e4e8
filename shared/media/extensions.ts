export const AUDIO_EXTS: readonly string[] = ['mp3', 'm4a', 'aac', 'wav'];
export const IMAGE_EXT: readonly string[] = ['png', 'webp', 'jpg', 'jpeg'];
const MEDIA_EXT: readonly string[] = ['mp4', 'm4v', 'mov', 'webm', 'mkv', 'avi'];

/** The text after the last full stop, lower-cased; a path without one counts whole. */
export const extensionOf = (path: string): string => path.slice(path.lastIndexOf('.') + 1).toLowerCase();

/** Whether a file is a video by its name; the host takes no other. */
export const hasMediaExt = (path: string): boolean => MEDIA_EXT.includes(extensionOf(path));
export const hasAudioExt = (path: string): boolean => AUDIO_EXTS.includes(extensionOf(path));
export const hasImageExt = (path: string): boolean => IMAGE_EXT.includes(extensionOf(path));
export const hasPlayableExt = (path: string): boolean => hasMediaExt(path) || hasAudioExt(path);
