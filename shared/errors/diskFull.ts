export const DISK_FULL =
  'Not enough disk space — free some space on the drive holding the cache and try again.';

/** The video goes to a drive of the user's choice: freeing the cache's would not help. */
export const folderFull = (folder: string): string =>
  `Not enough disk space in "${folder}" — free some space there, or choose another folder.`;

/** Whether the words of a failure, the system's or a program's, tell of a full disk. */
export const isDiskFull = (text: string): boolean => /No space left on device|ENOSPC|EDQUOT/i.test(text);

/** Sticks and memory cards mostly come with a format that holds no file of 4 GB, however much room is left. */
export const videoTooLarge = (folder: string): string =>
  `The drive of "${folder}" takes no file as large as this video, as most sticks and memory cards end at 4 GB. Save it on another drive.`;

export const isTooLarge = (text: string): boolean => /File too large|EFBIG/i.test(text);
