import { useCallback, useSyncExternalStore } from 'react';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { getVideoEl, subscribeVideoEl } from '../../lib/player/videoElements.ts';

/** The video element of a mode; renders again when it changes. */
export const useVideoEl = (mode: ProjectMode): HTMLVideoElement | null =>
  useSyncExternalStore(
    useCallback((callback: () => void) => subscribeVideoEl(mode, callback), [mode]),
    () => getVideoEl(mode),
  );
