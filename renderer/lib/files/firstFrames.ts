import { lumvex } from '../../../bridge/client.ts';

type LoadThumb = (path: string) => Promise<string | null>;

/** Asks once for each path, also for a picture that can't be made. */
export function createThumbLoader(fetch: LoadThumb): LoadThumb {
  const asked = new Map<string, Promise<string | null>>();
  return (path) => {
    let thumb = asked.get(path);
    if (!thumb) {
      thumb = fetch(path).catch(() => null);
      asked.set(path, thumb);
    }
    return thumb;
  };
}

/** A video's first frame as a picture's address, or null. */
export const getFirstFrame = createThumbLoader((path) => lumvex().firstFrame(path));
