const MEDIA_EXT: readonly string[] = ['mp4', 'm4v', 'mov', 'webm', 'mkv', 'avi'];

/** Whether a file is a video by its name; the host takes no other. */
export const hasMediaExt = (path: string): boolean =>
  MEDIA_EXT.includes(path.slice(path.lastIndexOf('.') + 1).toLowerCase());
