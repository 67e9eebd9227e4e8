import { useSyncExternalStore } from 'react';
import type { AskChannel, Asked } from '../../lib/ask/createAsk.ts';

/** The channel's current request; renders again when it changes. */
export const useAsk = <T extends object>(channel: AskChannel<T>): Asked<T> | null =>
  useSyncExternalStore(channel.subscribe, channel.asked);
