/*
 * Drives the mixer clock and a camera of two files with fake timers and bare players, so media
 * time and timers move only when a test moves them. For the clock, `mixer` configures a 60 s rig
 * at the given offsets and registers the players; `tickAt` then places the players and lets one
 * resync run. For the two files, the tests dispatch media events by hand and advance the timers
 * across the gap.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { CLOCK_HOLD_MAX_MS, createMixerClock, RESYNC_MS } from './mixerClock.ts';
import { beforeSourceChange, restoreTile } from './restoreTile.ts';
import { SegmentFeed } from './SegmentFeed.ts';

/**
 * Nothing here moves by itself: `currentTime` stays put while playing, `seeking` stays as set, and
 * events come only from a test's own dispatch.
 */
class Player extends EventTarget {
  src = '';
  currentTime = 0;
  duration = 100;
  playbackRate = 1;
  preload: HTMLMediaElement['preload'] = 'auto';
  readyState = 4;
  muted = false;
  paused = true;
  seeking = false;
  ended = false;
  error: { code: number; message: string } | null = null;
  async play() {
    this.paused = false;
  }
  pause() {
    this.paused = true;
  }
}

/**
 * Never calls its callback, so only timers can drive the code under test.
 */
const NO_FRAMES = { request: () => 1, cancel() {} };
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('the mixer clock', () => {
  const camerasAt = (...offsets: number[]) =>
    offsets.map((offsetSec, i) => ({ id: `${i}`, path: `${i}`, offsetSec }));
  function mixer(...offsets: number[]) {
    const clock = createMixerClock(NO_FRAMES);
    const players = offsets.map(() => new Player()) as [Player, Player];
    clock.configureMulticamClock(camerasAt(...offsets), 0, 60);
    for (const [index, player] of players.entries()) clock.registerMulticamCamera(index, player);
    const tickAt = (...times: number[]) => {
      // Set before the timers advance, since the tick reads them; a player without a time keeps
      // its place.
      for (const [index, time] of times.entries()) players[index]!.currentTime = time;
      vi.advanceTimersByTime(RESYNC_MS);
    };
    return { clock, players, tickAt };
  }

  test('makes up small drift by speed, seeks at 0.08 s, and never seeks again for the time a seek took', () => {
    const { clock, players, tickAt } = mixer(0, 2);
    clock.playMulticam();
    tickAt(1, 3);
    // Master 2 puts camera 1 at 4, so it is 0.07 s behind and gets speed instead of a seek.
    tickAt(2, 3.93);
    expect(players[1]).toMatchObject({ currentTime: 3.93, playbackRate: expect.closeTo(1.175), muted: true });
    tickAt(3, 4.92);
    expect(players[1]).toMatchObject({ currentTime: 5, playbackRate: 1 });
    // Camera 1 is 0.2 s behind its place of 5.2, but it was sought one tick ago, so speed alone
    // has to do.
    tickAt(3.2, 5);
    expect(players[1]).toMatchObject({ currentTime: 5, playbackRate: expect.closeTo(1.5) });
  });

  test('a scrub waits for each camera’s seek to end and reads nothing ahead, but playing starts at its last place', () => {
    const { clock, players } = mixer(0, 2);
    for (const player of players) player.seeking = true;
    for (const masterSec of [5, 6, 7]) clock.seekMulticam(masterSec);
    // Only this camera's seek ends, so it goes straight to the last place asked for, 7 + 2 = 9.
    players[1].dispatchEvent(new Event('seeked'));
    expect(players.map(({ currentTime }) => currentTime)).toEqual([0, 9]);
    expect(players.map(({ preload }) => preload)).toEqual(['metadata', 'metadata']);
    clock.playMulticam();
    expect(players.map(({ preload }) => preload)).toEqual(['auto', 'auto']);
    expect(clock.liveMasterTime()).toBe(7);
    expect(players[0].currentTime).toBe(7);
  });

  test('a camera that starts late waits for its time, and the end of the master pauses', () => {
    const { clock, players, tickAt } = mixer(0, -5);
    clock.playMulticam();
    // Camera 1 would be at 4 - 5 = -1, before its first picture.
    tickAt(4);
    expect(players[1]).toMatchObject({ paused: true, currentTime: 0 });
    tickAt(5.1);
    expect(players[1]).toMatchObject({ paused: false, currentTime: expect.closeTo(0.1) });
    tickAt(60.1);
    expect(clock.getMulticamClock()).toEqual({ masterTime: 60, playing: false });
  });

  test('another sound camera or a nudge keeps the time; another rig starts at 0', () => {
    const { clock, players } = mixer(0, 2);
    clock.seekMulticam(12);
    // Same ids and paths with one new offset count as a nudge: master 12 stays, and camera 1 moves
    // to 12 + 2.5.
    clock.configureMulticamClock(camerasAt(0, 2.5), 1, 60);
    expect(players.map(({ muted, currentTime }) => [muted, currentTime])).toEqual([
      [true, 12],
      [false, 14.5],
    ]);
    clock.configureMulticamClock(camerasAt(0, 2, 1), 0, 60);
    expect(clock.getMulticamClock().masterTime).toBe(0);
  });

  test('a reloading clock element resumes where the program would be, or pauses when it never loads', () => {
    const { clock, players, tickAt } = mixer(0, 0);
    clock.playMulticam();
    tickAt(40, 40);
    const snapshot = beforeSourceChange(0, clock);
    // The reloading element reads 0, but the hold keeps the tick from publishing that.
    tickAt(0);
    expect(clock.getMulticamClock().masterTime).toBe(40);
    // One resync of 200 ms has passed since the snapshot, hence 40 + 0.2.
    restoreTile(0, players[0], snapshot, { offsetSec: 0 }, clock);
    expect(players[0].currentTime).toBeCloseTo(40.2);

    // No hold runs now; the ticks themselves add up the time without data and pause at the limit.
    players[0].readyState = 0;
    vi.advanceTimersByTime(CLOCK_HOLD_MAX_MS);
    expect([clock.getMulticamClock().playing, players[1].paused]).toEqual([false, true]);
  });
});

describe('a camera of two files', () => {
  function camera() {
    const slots = [new Player(), new Player()] as const;
    const [show, onError] = [vi.fn(), vi.fn()];
    const segments = [0, 12].map((startSec) => ({ startSec, durationSec: 10 }));
    const feed = new SegmentFeed({
      segments,
      urls: ['a', 'b'],
      slots,
      endSec: 25,
      show,
      onError,
      sched: NO_FRAMES,
    });
    return { feed, slots, onError, shown: () => show.mock.lastCall![0] };
  }

  test('is black and silent between its files, and takes up the waiting one without a load', async () => {
    const { feed, slots, shown } = camera();
    await feed.play();
    expect([shown(), slots[0].muted, slots[1].src]).toEqual([0, false, 'b']);
    // The file stops at 9.5 instead of 10, yet the gap counts from 10, so 1 s later the feed reads
    // 11.
    slots[0].currentTime = 9.5;
    slots[0].dispatchEvent(new Event('ended'));
    vi.advanceTimersByTime(1000);
    expect([shown(), feed.currentTime, slots.every(({ muted, paused }) => muted && paused)]).toEqual([
      null,
      11,
      true,
    ]);
    vi.advanceTimersByTime(1000);
    expect([shown(), slots[1]]).toMatchObject([1, { src: 'b', currentTime: 0, paused: false, muted: false }]);

    // The second file ends at 22, so from 24 the feed runs without a picture to its end at 25.
    feed.currentTime = 24;
    vi.advanceTimersByTime(2000);
    expect([feed.ended, feed.paused, feed.currentTime, vi.getTimerCount()]).toEqual([true, true, 25, 0]);
  });

  test('fails once, and for good', async () => {
    const { feed, slots, onError } = camera();
    for (const slot of slots) slot.dispatchEvent(new Event('error'));
    expect(onError).toHaveBeenCalledOnce();
    await expect(feed.play()).rejects.toThrow('could not be played');
  });
});
