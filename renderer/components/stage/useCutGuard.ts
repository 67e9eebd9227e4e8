import { useState } from 'react';
import { type CutGuardHandle, createCutGuardHandle } from '../../lib/player/cutGuard.ts';

/** The player's cut guard, the same one for as long as the player lives. */
export function useCutGuard(): CutGuardHandle {
  const [handle] = useState(() => createCutGuardHandle());
  return handle;
}
