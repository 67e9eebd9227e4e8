import { readStored, store } from '../rig/storedRig.ts';
import { cleanMix, type MulticamMix, mixHasContent } from './mix.ts';

const KEY = 'lumvex.multicam.mix.v1';

/** What the user did to the cut of the remembered rig; null when nothing. */
export function loadMix(cameraCount: number): MulticamMix | null {
  const mix = cleanMix(readStored(KEY), cameraCount);
  return mixHasContent(mix) ? mix : null;
}

export const saveMix = (mix: MulticamMix): void => store(KEY, mixHasContent(mix) ? mix : null);
export const clearMix = (): void => store(KEY, null);
