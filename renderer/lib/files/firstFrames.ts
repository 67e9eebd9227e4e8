import { lumvex } from '../../../bridge/client.ts';
import { fileVersionOf } from '../media/fileVersionOf.ts';

type LoadThumb = (path: string, version?: string | null) => Promise<string | null>;

/** Asks once for each path, and version of its file, also for a picture that can't be made. */
export function createThumbLoader(fetch: (path: string) => Promise<string | null>): LoadThumb {
  const asked = new Map<string, Promise<string | null>>();
  return (path, version = null) => {
    const key = `${version}:${path}`;
    let thumb = asked.get(key);
    if (!thumb) {
      thumb = fetch(path).catch(() => null);
      asked.set(key, thumb);
    }
    return thumb;
  };
}

const loadFirstFrame = createThumbLoader((path) => lumvex().firstFrame(path));

/** A video's first frame as a picture's address, or null. The next card's videos have the names of the last one's. */
export const getFirstFrame = async (path: string): Promise<string | null> =>
  loadFirstFrame(path, await fileVersionOf(path));
