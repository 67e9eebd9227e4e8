import { useSyncExternalStore } from 'react';
import { createChanges } from '../../../shared/general/changes.ts';

/** Notes for a first-time user, each closed for good. */
export const HINT = {
  clipsFraming: 'clips-framing',
  whereToStart: 'where-to-start',
  streetFraming: 'street-framing',
} as const;

/** Sections of panels that stay open or closed. */
export const FOLD = {
  streetFraming: 'street-framing',
  streetCaptionLook: 'street-caption-look',
  streetTitleLook: 'street-title-look',
  overlayMore: 'overlay-more',
  colourCustom: 'colour-custom',
} as const;

export type HintKey = (typeof HINT)[keyof typeof HINT];
type FoldKey = (typeof FOLD)[keyof typeof FOLD];

/** Flags kept in local storage. What was set since the page loaded holds even when storage refuses. */
function createFlags<Key extends string>(prefix: string) {
  const set = new Map<Key, boolean>();
  const changes = createChanges();
  const isOn = (key: Key): boolean => {
    const known = set.get(key);
    if (known !== undefined) return known;
    try {
      return localStorage.getItem(prefix + key) === '1';
    } catch {
      return false;
    }
  };
  const turn = (key: Key, on: boolean): void => {
    set.set(key, on);
    try {
      localStorage.setItem(prefix + key, on ? '1' : '0');
    } catch {
      // Storage is full or turned off: the flag holds until the page loads again.
    }
    changes.notify();
  };
  return { isOn, turn, subscribe: changes.subscribe };
}

const hints = createFlags<HintKey>('lumvex.hint.');
const folds = createFlags<FoldKey>('lumvex.fold.');

export const hintSeen = hints.isOn;
export const markHintSeen = (key: HintKey): void => hints.turn(key, true);
/** True while the hint should be shown. */
export const useHint = (key: HintKey): boolean => !useSyncExternalStore(hints.subscribe, () => hintSeen(key));

export const foldOpen = folds.isOn;
export const setFoldOpen = folds.turn;
export const useFold = (key: FoldKey): [boolean, (open: boolean) => void] => [
  useSyncExternalStore(folds.subscribe, () => foldOpen(key)),
  (open) => setFoldOpen(key, open),
];
