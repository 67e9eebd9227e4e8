import { lumvex } from '../../../bridge/client.ts';
import { loadGoogleFont } from '../fonts/fontRegistry.ts';
import type { LookIo } from './revalidateLook.ts';

/** Asks the host whether the files that a look names can be used on this machine. */
export const lookIo: LookIo = {
  mediaStat: (paths) => lumvex().mediaStat(paths),
  imageDataUrl: (path) => lumvex().imageDataUrl(path),
  loadFont: loadGoogleFont,
  fontAllowed: (file) =>
    lumvex()
      .readFont(file)
      .then(
        () => true,
        () => false,
      ),
};
