import { hostExtras, lumvex } from '../../../bridge/client.ts';
import { readFailure } from '../../lib/runs/readFailure.ts';
import { showToast } from '../shell/toast.ts';

let isAsking = false;

/** Asks where to save one video, proposing a path in the output folder; null when none was chosen. */
export async function askDestination(propose: (outputDir: string) => string) {
  // A drive may take seconds to wake up. Pressed again meanwhile, the same export would be asked for and paid twice.
  if (isAsking) return null;
  isAsking = true;
  try {
    // The hidden browser takes seconds to start: it does so while the dialog is open.
    hostExtras().prepareExport();
    const outputDir = await lumvex().outputDir();
    // One press would else replace an earlier export, or one that Clips made of the same clip.
    const free = await hostExtras().freeVideoPath(propose(outputDir), []);
    const outputPath = await lumvex().pickSavePath(free);
    return outputPath ? { outputDir, outputPath } : null;
  } catch (error) {
    showToast(readFailure(String(error)).sentence, { tone: 'warn' });
    return null;
  } finally {
    isAsking = false;
  }
}
