import { useEffect, useState } from 'react';
import { lumvex } from '../../../bridge/client.ts';
import { mediaAddress } from '../../lib/media/mediaAddress.ts';

/** Where the page can play a file; null until it is known, and for a file that it can't play. */
export function useMediaUrl(path: string | null): string | null {
  const [media, setMedia] = useState<{ path: string; url: string | null } | null>(null);
  useEffect(() => {
    if (!path) return;
    let isWanted = true;
    void lumvex()
      .mediaUrl(path)
      .then(mediaAddress, () => null)
      .then((url) => {
        if (isWanted) setMedia({ path, url });
      });
    return () => {
      isWanted = false;
    };
  }, [path]);
  return media?.path === path ? media.url : null;
}
