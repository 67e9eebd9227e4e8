/*
 * Holds the messages of the multicam runs: fixed sentences, and functions that fill in a camera, a
 * file name or a length. Camera indices come in counted from 0 and are shown counted from 1.
 */
import { basename } from '../../format/basename.ts';

export const PRICE_CHANGED = 'The price changed. Check it on Analyse cameras and press again.';
export const NEEDS_PAID_ANALYSIS =
  'The cameras have to be analysed again, and that is charged — press Analyse cameras to see the price first. (LMX-MC-6104)';
export const RESULT_UNREADABLE =
  'The cut was made, but its result could not be read back. Analyse the cameras again. (LMX-MC-6102)';
export const RESTYLE_NEEDS_READ = "The new style needs the cameras analysed again. It's free.";

export const NOTHING_TO_RENDER =
  'Nothing left to render: the in and out points and the words you deleted leave no video between them. Move the trim handles, or bring some words back.';
export const EPISODE_NOT_SAVED = 'The cut changed while the episode was being made. Export it again.';
export const CUT_MOVED = 'The cut changed while the episode was being made. Make clips again.';
/**
 * Unlike EPISODE_NOT_SAVED, this doesn't say that the cut changed, only that the check gave no
 * answer.
 */
export const EPISODE_NOT_CONFIRMED =
  "The episode was made, but couldn't be checked against your cut. Export it again.";

/**
 * Index 0 with "/x/one.mp4" reads "Camera 1 (one.mp4) can't be read."
 */
export const cameraMissing = (index: number, path: string): string =>
  `Camera ${index + 1} (${basename(path)}) can't be read. Reconnect its drive, then try again.`;

/** After another try: a camera that was switched off too early leaves a file that no drive brings back. */
export const stillMissing = (index: number): string =>
  `Camera ${index + 1} still can't be read. If its drive is connected, the file is damaged: remove that camera, or use another copy.`;

function minutesOf(seconds: number): string {
  // Rounds up, so 60 s is "1 minute" and 61 s is "2 minutes".
  const minutes = Math.ceil(seconds / 60);
  return `${minutes} minute${minutes === 1 ? '' : 's'}`;
}

/**
 * Takes the ending first and the seconds later, so that the three messages share one opening. 3700
 * s gives "This shoot runs 62 minutes", followed by the ending.
 */
const longerThanPriced = (ending: string) => (seconds: number) =>
  `This shoot runs ${minutesOf(seconds)}, longer than its files add up to, so the price ${ending}`;

export const longerThanPricedUpdating = longerThanPriced('is being updated.');
export const longerThanPricedStop = longerThanPriced('is updated. Press Analyse cameras to carry on.');
export const longerThanPricedNotice = longerThanPriced('was updated to its full length.');
