/*
 * Offers the mixer clock in the shape of the player's transport; `currentTime` is the last
 * published time, while `liveTime` reads the clock element when it can.
 */
import type { Playback, Transport } from '../../player/transport.ts';
import { getVideoEl, subscribeVideoEl } from '../../player/videoElements.ts';
import {
  getMulticamClock,
  liveMasterTime,
  multicamSpanSec,
  pauseMulticam,
  playMulticam,
  seekMulticam,
  subscribeMulticamClock,
} from './mixerClock.ts';

export const multicamTransport: Transport = {
  currentTime: () => getMulticamClock().masterTime,
  liveTime: liveMasterTime,
  playing: () => getMulticamClock().playing,
  duration: multicamSpanSec,
  seek: seekMulticam,
  play: playMulticam,
  pause: pauseMulticam,
  onTick: (callback) => subscribeMulticamClock(() => callback(getMulticamClock().masterTime)),
  onElementChange: (callback) => subscribeVideoEl('multicam', () => callback(getVideoEl('multicam'))),
};

export const multicamPlayback: Playback = {
  transport: multicamTransport,
  subscribePlaying: subscribeMulticamClock,
};

export function playMulticamFrom(masterSec: number): void {
  // Pausing first makes the seek a scrub, which `playMulticam` finishes on each camera before it
  // starts them.
  pauseMulticam();
  seekMulticam(masterSec);
  playMulticam();
}
