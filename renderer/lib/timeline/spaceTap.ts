import type { KeyPress } from '../keys/matchShortcut.ts';

/** Held any longer, Space was meant as the hand tool. */
const SPACE_TAP_MS = 250;

export interface SpacePress {
  downAt: number;
  panned: boolean;
}

export const isPlainSpace = ({ key, shiftKey, ctrlKey, altKey, metaKey }: KeyPress): boolean =>
  key === ' ' && !(shiftKey || ctrlKey || altKey || metaKey);

export const spaceDown = (previous: SpacePress | null, now: number, repeat: boolean): SpacePress | null =>
  repeat ? previous : { downAt: now, panned: false };

/** Whether the release ends a tap. */
export const spaceUp = (press: SpacePress | null, now: number): boolean =>
  press !== null && !press.panned && now - press.downAt < SPACE_TAP_MS;
