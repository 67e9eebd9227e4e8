/** What the screens say of a clip without a length: its file is damaged, or no video at all. */
export const UNREADABLE = "This file can't be read as a video.";
/** The short form, for a list row. */
export const NOT_READABLE = "Can't be read";

/** What the keys of a mode still need before they can act on the clip on stage. */
export const missingOf = (clip: { durationSec: number } | null, whenNone: string): string | null =>
  clip ? (clip.durationSec > 0 ? null : UNREADABLE) : whenNone;
