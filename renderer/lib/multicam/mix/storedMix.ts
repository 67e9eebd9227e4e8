import { hostExtras } from '../../../../bridge/client.ts';
import { isRec, isStrArr } from '../../../../shared/general/typeGuards.ts';
import { isPermutation } from '../../../../shared/multicam/rig.ts';
import { cleanMix, type MulticamMix, mixHasContent } from './mix.ts';

/** What the user did to the cut of a rig that no project holds. */
export interface StoredMix {
  cameras: readonly string[];
  mix: MulticamMix;
  updatedAt: string;
}

export const saveMix = (stored: StoredMix): Promise<void> => hostExtras().multicamSaveMix(stored);

/** Where earlier versions kept the mix of the remembered rig. */
const FORMER_KEY = 'lumvex.multicam.mix.v1';

/** Once only: it would come back over whatever is done from now on. */
function takeFormerMix(): unknown {
  try {
    const former: unknown = JSON.parse(localStorage.getItem(FORMER_KEY) ?? 'null');
    localStorage.removeItem(FORMER_KEY);
    return former;
  } catch {
    return null;
  }
}

/** Null when nothing was done to the cut of these cameras. */
export async function loadMix(cameras: readonly string[]): Promise<Omit<StoredMix, 'updatedAt'> | null> {
  const former = takeFormerMix();
  const stored = former ? { cameras, mix: former } : await hostExtras().multicamMix();
  if (!isRec(stored) || !isStrArr(stored.cameras) || !isPermutation(stored.cameras, cameras)) return null;
  const mix = cleanMix(stored.mix, cameras.length);
  return mixHasContent(mix) ? { cameras: stored.cameras, mix } : null;
}
