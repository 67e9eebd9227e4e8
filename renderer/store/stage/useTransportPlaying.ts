import { useSyncExternalStore } from 'react';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { modeActions } from '../../lib/modes/modeActions.ts';

/** Whether a mode is playing; renders again when that changes. */
export function useTransportPlaying(mode: ProjectMode): boolean {
  const { subscribePlaying, transport } = modeActions(mode);
  return useSyncExternalStore(subscribePlaying, transport.playing);
}
