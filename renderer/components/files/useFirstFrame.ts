import { useEffect, useState } from 'react';
import { getFirstFrame } from '../../lib/files/firstFrames.ts';

/** A video's first frame as a picture's address; null until it is known, and for no path. */
export function useFirstFrame(path: string | null): string | null {
  const [frame, setFrame] = useState<{ path: string; url: string | null } | null>(null);
  useEffect(() => {
    if (!path) return;
    let isWanted = true;
    void getFirstFrame(path).then((url) => {
      if (isWanted) setFrame({ path, url });
    });
    return () => {
      isWanted = false;
    };
  }, [path]);
  return frame?.path === path ? frame.url : null;
}
