import { readFailure } from '../runs/readFailure.ts';

/** Why no copy to play could be made, if the user can help it; other messages of an encoder would mean nothing to them. */
export function diskProblem(error: unknown): string | null {
  const text = error instanceof Error ? error.message : '';
  return text.includes('LMX-CLIPS-6005') ? readFailure(text).sentence : null;
}
