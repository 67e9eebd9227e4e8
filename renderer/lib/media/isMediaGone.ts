import { lumvex } from '../../../bridge/client.ts';

/** Whether a video was moved, or its drive unplugged: a player fails on that as it does on a format that it lacks. */
export const isMediaGone = (path: string): Promise<boolean> =>
  lumvex()
    .mediaUrl(path)
    .then(
      () => false,
      (error) => error instanceof Error && error.message.includes('media file not found'),
    );
