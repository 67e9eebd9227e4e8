import { lumvex } from '../../../bridge/client.ts';
import { fileVersionOf, replacedFiles } from '../media/fileVersionOf.ts';

type LoadThumb = (path: string) => Promise<string | null>;

/** Asks once for each file, also for a picture that can't be made. */
export function createThumbLoader(fetch: LoadThumb): LoadThumb {
  const asked = new Map<string, Promise<string | null>>();
  replacedFiles.subscribe((path) => asked.delete(path));
  return (path) => {
    const thumb = asked.get(path) ?? fetch(path).catch(() => null);
    asked.set(path, thumb);
    return thumb;
  };
}

const loadFirstFrame = createThumbLoader((path) => lumvex().firstFrame(path));

/** A video's first frame as a picture's address, or null. The next card's videos have the names of the last one's. */
export async function getFirstFrame(path: string): Promise<string | null> {
  await fileVersionOf(path);
  return loadFirstFrame(path);
}
