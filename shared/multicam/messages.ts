// The host and the engine write these phrases into their errors, and the page looks for them there.

export const PLAN_UNREADABLE_IO =
  "Couldn't read the saved analysis of these cameras — check the drive, then try again.";
export const RECUT_PLAN_UNREADABLE = 'the saved analysis of these cameras could not be read';
export const MULTICAM_LONGER_THAN_QUOTED = 'this shoot is longer than it was priced for';
export const SLOW_ZOOM_NEEDS_FULL = 'the slow zoom needs the cameras analysed in full';
export const MULTICAM_ORDER_MOVED = 'this analysis was priced on another camera order';
export const MULTICAM_ORDER_UNKNOWN = 'the camera order of the saved analysis could not be read';

export const slowZoomRefusal = (message: string): boolean => message.startsWith(SLOW_ZOOM_NEEDS_FULL);

/** The true length that a "longer than priced" error names, or null for any other message. */
export function longerThanQuotedSec(message: string): number | null {
  const digits = new RegExp(`${MULTICAM_LONGER_THAN_QUOTED}: (\\d+)`).exec(message)?.[1];
  return digits === undefined ? null : Number(digits);
}
