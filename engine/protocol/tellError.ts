import { basename, dirname } from 'node:path';
import { DISK_FULL, folderFull, isDiskFull } from '../../shared/errors/diskFull.ts';

function whichDiskIsFull(text: string): string {
  const video = /file:(.+\.part(?:\.\w+)?): /.exec(text)?.[1];
  return video ? folderFull(dirname(video)) : DISK_FULL;
}

/** What a failure says to the user: a sentence, whether it comes from us, the system or ffmpeg. */
export function tellError(error: unknown): string {
  const text = error instanceof Error && error.message ? error.message : String(error);
  if (isDiskFull(text)) return whichDiskIsFull(text);
  const path = /file:(.+): /.exec(text)?.[1] ?? /'(.+)'$/.exec(text)?.[1];
  if (!path) return text;
  const name = `"${basename(path)}"`;
  if (/no such file/i.test(text)) return `${name} is no longer where it was. Is its drive still connected?`;
  if (/permission denied|not permitted|read-only/i.test(text))
    return `${name} can't be used: its folder or drive doesn't allow it.`;
  if (/invalid data/i.test(text)) return `${name} can't be read: it is damaged or of an unknown kind.`;
  return text;
}
