import type { Transport } from '../player/transport.ts';
import type { ModeActions } from './modeActions.ts';

const nothing = (): void => {};
const never = (): (() => void) => nothing;

const STILL: Transport = {
  currentTime: () => 0,
  liveTime: () => 0,
  playing: () => false,
  duration: () => 0,
  seek: nothing,
  play: nothing,
  pause: nothing,
  onTick: never,
  onElementChange: never,
};

/** A mode with nothing on stage: its keys say what is missing. */
export const idleMode = (missing: () => string): ModeActions => ({
  transport: STILL,
  subscribePlaying: never,
  keys: () => ({}),
  missing,
});
