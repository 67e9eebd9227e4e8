/** What the page may ask the system to open. */
export const OPENABLE_EXT: ReadonlySet<string> = new Set(['mp4', 'm4v', 'mov', 'json', 'txt']);
/** A video beside which a clip's metadata may be written. */
export const VIDEO_EXT = /\.(mp4|mov|mkv|webm|m4v)$/i;
