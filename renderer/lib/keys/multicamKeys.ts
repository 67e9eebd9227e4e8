import type { MulticamKeys } from '../modes/modeActions.ts';
import { CAMERA_PREFIX } from './shortcuts.ts';

/** The camera that a digit stands for, counted from 0; null beyond the cameras there are. */
function cameraForKey(key: string, cameraCount: number): number | null {
  const camera = /^[1-9]$/.test(key) ? Number(key) - 1 : cameraCount;
  return camera < cameraCount ? camera : null;
}

export function handleMulticamKey(id: string, press: { repeat: boolean }, keys: MulticamKeys): boolean {
  switch (id) {
    case 'trim-in':
      keys.trim('in');
      return true;
    case 'trim-out':
      keys.trim('out');
      return true;
    case 'live-switch':
      // Held down, the key repeats: it would switch on and off.
      if (!press.repeat) keys.toggleLive();
      return true;
    case 'clear-selection':
      if (!keys.hasSelection) return false;
      keys.clearSelection();
      return true;
  }
  if (!id.startsWith(CAMERA_PREFIX)) return false;
  const camera = cameraForKey(id.slice(CAMERA_PREFIX.length), keys.cameraCount);
  if (camera !== null) keys.take(camera);
  return camera !== null;
}
