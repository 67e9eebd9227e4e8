/*
 * Finds the key label of a shortcut by its id, for either platform or for this one.
 */
import { isMac } from './isMac.ts';
import { SHORTCUTS } from './shortcuts.ts';

/**
 * Of two entries with one id, such as "split", the later stays; their labels agree.
 */
const byId = new Map(SHORTCUTS.map((entry) => [entry.id, entry]));

export const labelFor = (id: string, mac: boolean): string =>
  byId.get(id)?.[mac ? 'macLabel' : 'otherLabel'] ?? '';
export const shortcutLabel = (id: string): string => labelFor(id, isMac);

export const withKeyFor = (title: string, id: string, mac: boolean): string =>
  `${title} (${labelFor(id, mac)})`;
/** A tooltip that names the action's key. */
export const withKey = (title: string, id: string): string => withKeyFor(title, id, isMac);
