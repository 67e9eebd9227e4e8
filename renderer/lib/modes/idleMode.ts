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

/** The actions of a mode with nothing loaded: its keys only report what is missing. */
export const idleMode = (missing: () => string): ModeActions => ({
  transport: STILL,
  subscribePlaying: never,
  keys: () => ({}),
  missing,
});
