import { errorText } from '../../shared/general/errorText.ts';
import { getLogger } from '../logging/logger.ts';

/** Runs every step, whatever happens to the one before: a child left running outlives the app. */
export const createKillChildren = (steps: readonly (() => void)[]) => (): void => {
  for (const step of steps) {
    try {
      step();
    } catch (error) {
      getLogger('main').error(`could not stop children at quit: ${errorText(error)}`);
    }
  }
};
