/*
 * Offers the kinds of files that each open or save dialog lists; only the video dialog also lets
 * any file through.
 */
import type { DialogFilter } from '../../desktop/types.ts';
import { AUDIO_EXTS, IMAGE_EXT } from '../../shared/media/extensions.ts';
import { PROJECT_EXT } from '../../shared/records/projectFile.ts';

/** The dialogs match either letter case. */
export const VIDEO_DIALOG_FILTERS: DialogFilter[] = [
  { name: 'Video', extensions: ['mp4', 'mov', 'm4v', 'mkv', 'webm', 'avi'] },
  { name: 'All files', extensions: ['*'] },
];
/**
 * The spread makes a new array, so a change to the filter can't reach the shared list.
 */
export const IMAGE_DIALOG_FILTERS: DialogFilter[] = [{ name: 'Image', extensions: [...IMAGE_EXT] }];
export const AUDIO_DIALOG_FILTERS: DialogFilter[] = [{ name: 'Audio', extensions: [...AUDIO_EXTS] }];
export const PROJECT_DIALOG_FILTERS: DialogFilter[] = [
  { name: 'Tessary Project', extensions: [PROJECT_EXT] },
];
