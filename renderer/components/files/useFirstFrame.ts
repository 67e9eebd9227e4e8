import { useEffect, useState } from 'react';
import { getFirstFrame } from '../../lib/files/firstFrames.ts';
import { replacedFiles } from '../../lib/media/fileVersionOf.ts';

/** A video's first frame as a picture's address; null until it is known, and for no path. */
export function useFirstFrame(path: string | null): string | null {
  const [frame, setFrame] = useState<{ path: string; url: string | null } | null>(null);
  useEffect(() => {
    if (!path) return;
    let isWanted = true;
    const show = async () => {
      const url = await getFirstFrame(path);
      if (isWanted) setFrame({ path, url });
    };
    void show();
    const stop = replacedFiles.subscribe((replaced) => replaced === path && void show());
    return () => {
      isWanted = false;
      stop();
    };
  }, [path]);
  return frame?.path === path ? frame.url : null;
}
