/*
 * Runs the cut player against a fake video element and a fake host, under fake timers. `stage`
 * lays stretches of source files end to end, starts the player on them and returns the handles a
 * test needs. Each change goes through `set`, which also calls `sync`, so the player's own writes
 * come back to it as they would from a store. `run` moves the element and the timers on together,
 * and the tests then judge the list of moments that sounded, the playhead and the file in the
 * element.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { liveFrameTime } from '../../player/frameClock.ts';
import { type CutPlayer, type PlayedPiece, startCutPlayer } from './cutPlayer.ts';

const TICK_MS = 4;
const FILE_SEC = 10;

/** Takes a while to load and to seek, and notes every moment that it sounds. */
class FakeVideo extends EventTarget {
  paused = true;
  seeking = false;
  readyState = 0;
  readonly duration = FILE_SEC;
  file = '';
  seeks = 0;
  readonly sounded: [file: string, sec: number][] = [];
  private sec = 0;
  private busyMs = 0;

  /**
   * Writes `sec` directly, so that loading a file doesn't count in `seeks`.
   */
  set src(file: string) {
    Object.assign(this, { file, paused: true, readyState: 0, sec: 0, busyMs: 80 });
  }
  get currentTime() {
    return this.sec;
  }
  set currentTime(wanted: number) {
    const sec = Math.min(wanted, FILE_SEC);
    // The longer wait wins: a seek right after a new `src` takes the load's 80 ms, and one in a
    // loaded file takes 40.
    Object.assign(this, { sec, seeking: true, seeks: this.seeks + 1, busyMs: Math.max(this.busyMs, 40) });
  }
  get ended() {
    return this.sec >= FILE_SEC;
  }
  async play() {
    // Like a real element, an ended one starts again at zero. A player that calls `play` at the
    // end of a file would therefore sound seconds outside its piece.
    if (this.ended) this.currentTime = 0;
    this.paused = false;
  }
  pause() {
    this.paused = true;
  }
  removeAttribute() {
    this.src = '';
  }
  load() {}

  pass(ms: number): void {
    if (this.busyMs > 0) {
      this.busyMs -= ms;
      // Without a file the element never becomes ready and sends no event.
      if (this.busyMs > 0 || !this.file) return;
      Object.assign(this, { seeking: false, readyState: 4 });
      this.dispatchEvent(new Event('seeked'));
    } else if (!this.paused) {
      // The moment is noted before time moves on, so each entry is the start of its tick.
      this.sounded.push([this.file, this.sec]);
      this.sec = Math.min(FILE_SEC, this.sec + ms / 1000);
      if (this.ended) this.pause();
    }
  }
}

type Stretch = [sourceId: string, start: number, end: number];
let player: CutPlayer;

function stage(stretches: Stretch[], { drawsFrames = true } = {}) {
  let totalSec = 0;
  const pieces = stretches.map(([sourceId, start, end]): PlayedPiece => {
    totalSec += end - start;
    // `at` is the sum of the lengths before this piece: `a` 1–2 and `b` 5–8 start at 0 and 1, and
    // the total is 4.
    return { sourceId, start, end, at: totalSec - (end - start) };
  });
  const state = { pieces, totalSec, playhead: 0, playing: false };
  const video = new FakeVideo();
  const view = { covered: false, awaited: null as [string, number] | null };
  // The state starts out not playing, so the first sync inside `startCutPlayer` doesn't call this
  // before `player` is assigned.
  const set = (patch: Partial<typeof state>): void => {
    Object.assign(state, patch);
    player.sync();
  };
  player = startCutPlayer(
    video as unknown as HTMLVideoElement,
    {
      // A copy, because the player compares the last state it read with the present one; a shared
      // object would hide each change.
      read: () => ({ ...state }),
      mediaOf: (id) => ({
        url: id === 'gone' ? null : id,
        preparing: id === 'growing' ? 0.5 : null,
        problem: id === 'gone' ? 'Gone' : null,
      }),
      waitFor: (...moment) => Object.assign(view, { awaited: moment }),
      captionKeyAt: () => '',
      setPlayhead: (playhead) => set({ playhead }),
      stopPlaying: () => set({ playing: false }),
      onLeaving: () => Object.assign(view, { covered: true }),
      onArrived: () => Object.assign(view, { covered: false }),
      onFrame() {},
    },
    {
      // Without frames the callback is never called, which leaves the player its edge timer and
      // the element's events.
      request: (callback) => (drawsFrames ? Number(setTimeout(callback, 16)) : 1),
      cancel: (id) => drawsFrames && clearTimeout(id),
    },
  );
  const run = (sec: number): void => {
    for (let ms = 0; ms < sec * 1000; ms += TICK_MS) {
      video.pass(TICK_MS);
      vi.advanceTimersByTime(TICK_MS);
    }
  };
  return { state, video, view, set, run };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // Stops the player while the fake timers are still in place, so that its pending edge timer is
  // cleared among them.
  player.stop();
  vi.useRealTimers();
});

describe('the player of the cut', () => {
  // The last item of each row tells whether frames are drawn.
  const cuts: [string, Stretch[], boolean][] = [
    [
      'a cut of a tenth of a second',
      [
        ['a', 1, 2],
        ['a', 2.1, 3],
      ],
      true,
    ],
    [
      'another interview, and back to earlier seconds',
      [
        ['a', 5, 6],
        ['b', 2, 3],
        ['a', 1, 2],
      ],
      true,
    ],
    [
      'the same stretch twice',
      [
        ['a', 1, 1.2],
        ['a', 1, 1.2],
        ['a', 4, 5],
      ],
      true,
    ],
    [
      'a file that ends before its piece does',
      [
        ['a', 9, 10.1],
        ['a', 3, 4],
      ],
      true,
    ],
    [
      'a covered window, which draws no frames',
      [
        ['a', 1, 2],
        ['a', 2.1, 3],
        ['b', 4, 5],
      ],
      false,
    ],
  ];
  it.each(cuts)('sounds everything that is kept and nothing else: %s', (_, stretches, drawsFrames) => {
    const { state, video, set, run } = stage(stretches, { drawsFrames });
    set({ playing: true });
    run(5);
    // The end is excluded, since the frame at a piece's end is the first one that is cut.
    const isKept = ([file, sec]: [string, number]) =>
      stretches.some(([id, start, end]) => id === file && start <= sec && sec < end);
    expect(video.sounded.filter((moment) => !isKept(moment))).toEqual([]);
    // Allows 0.07 s of loss per stretch. The file that ends early has 2.1 s of pieces but only 2.0
    // s to play, which still passes the bound of 1.96.
    expect((video.sounded.length * TICK_MS) / 1000).toBeGreaterThan(state.totalSec - 0.07 * stretches.length);
    expect(state).toMatchObject({ playing: false, playhead: state.totalSec });
    expect(liveFrameTime()).toBeNull();
  });

  it('plays across a split without a seek', () => {
    const { state, video, set, run } = stage([
      ['a', 1, 2],
      ['a', 2, 4],
    ]);
    set({ playing: true });
    run(2);
    // The one seek is the first placing at second 1; crossing into a piece that goes on in the
    // same file needs none.
    expect([video.seeks, state.playhead > 1.5]).toEqual([1, true]);
  });

  it('goes on with the next piece after a stall has carried it past the end of one', () => {
    const { state, video, set, run } = stage([
      ['a', 1, 2],
      ['b', 5, 8],
    ]);
    set({ playing: true });
    run(0.5);
    // Moves the element alone, with no timer firing, so the player next looks when `a` is seconds
    // past its end.
    video.pass(3000);
    run(0.5);
    expect([video.file, state.playing, state.playhead > 1]).toEqual(['b', true, true]);
  });

  it('follows a move while it plays, rests on the last frame, and starts again from the top at the end', () => {
    const { state, video, view, set, run } = stage([
      ['a', 1, 2],
      ['b', 5, 8],
    ]);
    set({ playing: true });
    run(0.3);
    set({ playhead: 2 });
    expect(view.covered).toBe(true);
    run(0.39);
    set({ playing: false });
    expect([video.file, video.paused, view.covered]).toEqual(['b', true, false]);
    // `b` starts at source second 5 and at 1 in the cut, hence the difference of 4.
    expect(state.playhead).toBeCloseTo(video.currentTime - 4, 1);
    set({ playhead: 4 });
    expect(video.currentTime).toBeLessThan(8);
    set({ playing: true });
    // Playing from the very end writes playhead 0 and loads `a` at once, before any time has
    // passed.
    expect([state.playhead, video.file, video.currentTime]).toEqual([0, 'a', 1]);
  });

  it('waits at the end of a growing copy, and where the playhead was moved beyond it', () => {
    const { state, video, view, set, run } = stage([['growing', 9, 20]]);
    set({ playing: true });
    run(2);
    expect([state.playing, video.currentTime]).toEqual([true, 10]);
    // A precision of 0.7 digits allows a difference of about 0.1 s.
    expect(view.awaited![1]).toBeCloseTo(9.9, 0.7);
    set({ playhead: 6 });
    run(1);
    // Playhead 6 is source second 15, beyond the ten that the file holds, so the player asks for
    // it and stays in the playing state.
    expect([state.playing, state.playhead, view.awaited]).toEqual([true, 6, ['growing', 15]]);
    set({ playhead: 0.5 });
    run(0.2);
    // A restart of the ended element would show up here as seconds near zero.
    expect(video.sounded.every(([, sec]) => sec >= 9)).toBe(true);
    // The seek to 9.5 takes 0.04 of the 0.2 s, which leaves about 0.16 s of sound.
    expect(video.sounded.at(-1)![1]).toBeCloseTo(9.65, 1);
  });

  it('stops at an interview whose file is gone, and still plays the others', () => {
    const { state, video, set, run } = stage([
      ['a', 1, 2],
      ['gone', 0, 1],
      ['b', 5, 6],
    ]);
    set({ playing: true });
    run(2);
    // The playhead rests at 1, where the missing interview begins, not at the end of the cut.
    expect(state).toMatchObject({ playing: false, playhead: 1 });
    set({ playhead: 2, playing: true });
    run(0.5);
    expect(video.sounded.at(-1)?.[0]).toBe('b');
  });
});
