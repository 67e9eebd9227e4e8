import { useCallback, useSyncExternalStore } from 'react';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { getVideoEl, subscribeVideoEl } from '../../lib/player/videoElements.ts';

/** The element that plays a mode's picture; the screen draws anew when it changes. */
export const useVideoEl = (mode: ProjectMode): HTMLVideoElement | null =>
  useSyncExternalStore(
    useCallback((callback: () => void) => subscribeVideoEl(mode, callback), [mode]),
    () => getVideoEl(mode),
  );
