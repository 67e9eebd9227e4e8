import { basename } from 'node:path';

const FULL = 'Not enough disk space — free some space on the drive holding the cache and try again.';

/** What a failure says to the user: a sentence, whether it comes from us, the system or ffmpeg. */
export function tellError(error: unknown): string {
  const text = error instanceof Error && error.message ? error.message : String(error);
  if (/ENOSPC|no space left on device/i.test(text)) return FULL;
  const path = /file:(.+): /.exec(text)?.[1] ?? /'(.+)'$/.exec(text)?.[1];
  if (!path) return text;
  const name = `"${basename(path)}"`;
  if (/no such file/i.test(text)) return `${name} is no longer where it was. Is its drive still connected?`;
  if (/permission denied|not permitted|read-only/i.test(text))
    return `${name} can't be used: its folder or drive doesn't allow it.`;
  if (/invalid data/i.test(text)) return `${name} can't be read: it is damaged or of an unknown kind.`;
  return text;
}
