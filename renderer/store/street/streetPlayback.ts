/*
 * Lets a player drive the Street store through the common transport. Reads and commands go to the
 * store's current state, so no copy is kept here. The store subscriptions compare the new state
 * with the one before and stay silent while their own field is unchanged.
 */
import { liveFrameTime } from '../../lib/player/frameClock.ts';
import type { Playback } from '../../lib/player/transport.ts';
import { getVideoEl, subscribeVideoEl } from '../../lib/player/videoElements.ts';
import { useStreet } from './useStreet.ts';

const street = useStreet.getState;

/** Street plays the assembled cut; the stage's player follows the store, and tells each frame's time. */
export const streetPlayback: Playback = {
  transport: {
    currentTime: () => street().playhead,
    // Falls back to the stored playhead while there is no live frame time. A live time of 0 still
    // counts, because ?? passes over null and undefined alone.
    liveTime: () => liveFrameTime() ?? street().playhead,
    playing: () => street().playing,
    duration: () => street().durationSec(),
    seek: (masterSec) => street().setPlayhead(masterSec),
    play() {
      if (street().framingOpen) street().setFramingOpen(false);
      street().setPlaying(true);
    },
    pause: () => street().setPlaying(false),
    onTick: (callback) =>
      useStreet.subscribe(({ playhead }, before) => {
        if (playhead !== before.playhead) callback(playhead);
      }),
    onElementChange: (callback) => subscribeVideoEl('street', () => callback(getVideoEl('street'))),
  },
  subscribePlaying: (callback) =>
    useStreet.subscribe(({ playing }, before) => {
      if (playing !== before.playing) callback();
    }),
};
