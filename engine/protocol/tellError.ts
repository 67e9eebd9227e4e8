import { basename, dirname } from 'node:path';
import {
  DISK_FULL,
  folderFull,
  isDiskFull,
  isTooLarge,
  videoTooLarge,
} from '../../shared/errors/diskFull.ts';

/** The folder of the video that was being written. */
function videoFolder(text: string): string | null {
  const video = /file:(.+\.part(?:\.\w+)?): /.exec(text)?.[1];
  return video ? dirname(video) : null;
}

/** What a failure says to the user: a sentence, whether it comes from us, the system or ffmpeg. */
export function tellError(error: unknown): string {
  const text = error instanceof Error && error.message ? error.message : String(error);
  const folder = videoFolder(text);
  if (isDiskFull(text)) return folder ? folderFull(folder) : DISK_FULL;
  if (folder && isTooLarge(text)) return videoTooLarge(folder);
  const path = /file:(.+): /.exec(text)?.[1] ?? /'(.+)'$/.exec(text)?.[1];
  if (!path) return text;
  const name = `"${basename(path)}"`;
  if (/no such file/i.test(text)) return `${name} is no longer where it was. Is its drive still connected?`;
  if (/permission denied|not permitted|read-only/i.test(text))
    return `${name} can't be used: its folder or drive doesn't allow it.`;
  if (/invalid data/i.test(text)) return `${name} can't be read: it is damaged or of an unknown kind.`;
  return text;
}
