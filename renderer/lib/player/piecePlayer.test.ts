/*
 * Runs the piece player against a fake element, a plain object as the store and a fake guard
 * handle. Each test changes the playhead, the element's time or the spans, calls the player's
 * handlers as a page would, and compares the master time in the store with the source time on the
 * element. Time never advances by itself, so the order of these calls is the whole scenario.
 */
import { expect, it, vi } from 'vitest';
import { assembleSpans, type MasterSpan } from '../pieces/pieces.ts';
import type { JumpSpan } from './jumps.ts';
import { createPiecePlayer } from './piecePlayer.ts';

const source = { minSec: 0, maxSec: 20, cuts: [] };
const spansOf = (...pieces: [start: number, end: number][]) =>
  assembleSpans(
    pieces.map(([start, end]) => ({ id: `${start}`, start, end })),
    () => source,
  );

/** A player over an element that only remembers; the store and what the guard was told can be read. */
function open(spans: readonly MasterSpan[]) {
  // The player's setters write into this same object, so a test sees each change at once and can
  // also play the part of someone else moving the playhead.
  const state = { playhead: 0, playing: false };
  const copy = { preparing: null as number | null, waitFor: vi.fn() };
  let sec = 0;
  const element = {
    get currentTime() {
      return sec;
    },
    set currentTime(next) {
      // A seek past the file's end stops at the end, as in a browser: with a duration of 6, asking
      // for 15 gives 6.
      sec = Math.min(next, element.duration);
    },
    duration: 20,
    paused: true,
    ended: false,
    play: vi.fn(async () => {}),
    pause: vi.fn(),
  };
  // Both are replaced whenever the player updates its guard, so a test can read the planned jumps
  // and fire a skip itself.
  let skip = (_to: number, _kind?: 'cut' | 'join' | 'end'): void => {};
  let jumps: readonly JumpSpan[] = [];
  const player = createPiecePlayer(
    {
      playhead: () => state.playhead,
      playing: () => state.playing,
      setPlayhead: (playhead) => Object.assign(state, { playhead }),
      setPlaying: (playing) => Object.assign(state, { playing }),
      preparing: () => copy.preparing,
      waitFor: copy.waitFor,
    },
    {
      attach() {},
      update(next, onSkip) {
        jumps = next;
        skip = onSkip;
      },
    },
  );
  const cuts: [] = [];
  // Calling `follow` without spans repeats the last ones, which stands for a change of the
  // playhead alone.
  let shown = spans;
  const follow = (next = shown) => {
    shown = next;
    player.follow({ clipId: 'a', spans: next, cuts });
  };
  player.attach(element);
  follow();
  const play = () => {
    // The store says playing before the player is told, so the player finds both in agreement.
    state.playing = true;
    player.setPlaying(true);
  };
  return {
    player,
    state,
    element,
    copy,
    follow,
    play,
    // Wrapped so that it reaches the latest callback; returning `skip` itself would freeze the one
    // held when `open` returned.
    skip: (...to: Parameters<typeof skip>) => skip(...to),
    jumps: () => jumps,
  };
}

it('goes from piece to piece and stops at the end', () => {
  // Source 10 to 12 plays at master 0 to 2, then source 2 to 5 at master 2 to 5.
  const { player, state, element, play, skip, jumps } = open(spansOf([10, 12], [2, 5]));
  expect(element.currentTime).toBe(10);
  play();
  element.currentTime = 11;
  player.onTimeUpdate();
  expect(state.playhead).toBe(1);
  expect(jumps()).toContainEqual({ start: 12, end: Number.POSITIVE_INFINITY, to: 2, kind: 'join' });

  // The guard would have moved the element before it reports a skip, so the test does that too.
  element.currentTime = 2;
  skip(2, 'join');
  expect(state.playhead).toBe(2);
  element.currentTime = 5;
  player.onTimeUpdate();
  expect(state).toEqual({ playhead: 5, playing: false });
  play();
  // Playing from the finished end starts over at the first piece.
  expect([state.playhead, element.currentTime]).toEqual([0, 10]);
});

it.each([
  ['before', false],
  ['after', true],
])('plays the next piece when the file’s end is reported %s the last time update', (_, isUpdated) => {
  // The first piece ends with the file at 20. The third is there to expose a double step:
  // advancing twice would land at source 8 instead of 2.
  const { player, state, element, follow, play } = open(spansOf([18, 20], [2, 5], [8, 9]));
  play();
  Object.assign(element, { currentTime: 20, ended: !isUpdated });
  if (isUpdated) {
    player.onTimeUpdate();
    follow();
  }
  player.onEnded();
  expect([state, element.currentTime]).toEqual([{ playhead: 2, playing: true }, 2]);
  // Once for `play` and once more to restart the element after its file ended.
  expect(element.play).toHaveBeenCalledTimes(2);
});

it('moves the picture at once for a far seek, and to the very frame when the playhead rests', () => {
  const { player, state, element, follow } = open(spansOf([10, 12], [2, 5]));
  state.playhead = 0.2;
  follow();
  // Master 0.2 means source 10.2, but so small a move waits until `rest`.
  expect(element.currentTime).toBe(10);
  player.rest();
  expect(element.currentTime).toBe(10.2);
  state.playhead = 4;
  follow();
  expect(element.currentTime).toBe(4);
});

it('leaves the playhead at the picture also when it played for a moment only', () => {
  const { player, state, element, follow, play } = open(spansOf([10, 12], [2, 5]));
  state.playhead = 1;
  follow();
  play();
  element.currentTime = 11.2;
  state.playing = false;
  player.setPlaying(false);
  player.onPause();
  // No time update came in between, so the pause itself must bring the playhead from 1 to 1.2.
  expect(state.playhead).toBeCloseTo(1.2);
});

it('stays with its picture when the pieces change place while it plays', () => {
  const { player, state, element, follow, play } = open(spansOf([10, 12], [2, 5]));
  play();
  element.currentTime = 11;
  player.onTimeUpdate();
  follow(spansOf([2, 5], [10, 12]));
  // Source 11 now lies 1 s into a piece that begins at master 3.
  expect([state.playhead, element.currentTime]).toEqual([4, 11]);
});

it('asks for a longer copy also while paused, to show the picture under the playhead', () => {
  const { player, state, element, copy, follow } = open(spansOf([0, 20]));
  Object.assign(copy, { preparing: 0.3 });
  element.duration = 6;
  state.playhead = 15;
  follow();
  player.rest();
  element.duration = 12;
  player.onLoaded();
  // The copy of 12 s is still too short for 15, so loading it asks again; nothing starts to play.
  expect([copy.waitFor.mock.calls, element.play.mock.calls.length]).toEqual([[[15], [15]], 0]);
});

it('waits at the end of a growing copy, and where the playhead was moved beyond it', () => {
  const { player, state, element, copy, follow, play } = open(spansOf([0, 20]));
  const seek = (masterSec: number) => {
    state.playhead = masterSec;
    follow();
    player.rest();
  };
  Object.assign(copy, { preparing: 0.3 });
  // A little more than the time that an element tells at its file's end.
  element.duration = 6.000_000_4;
  play();
  element.currentTime = 6;
  player.onTimeUpdate();
  player.onEnded();
  expect([state, copy.waitFor.mock.lastCall]).toEqual([{ playhead: 6, playing: true }, [6]]);

  seek(15);
  player.onTimeUpdate();
  player.onPause();
  // The element stands at 6, yet the wanted source second is 15. Without the first second that is
  // master 14, and the player goes on waiting for 15.
  follow(spansOf([1, 20]));
  expect([state, copy.waitFor.mock.lastCall]).toEqual([{ playhead: 14, playing: true }, [15]]);
  expect(element.play).toHaveBeenCalledTimes(1);

  seek(2);
  // Master 2 is source 3, which the short copy already holds, so playing resumes without a new
  // file.
  expect([element.currentTime, element.play.mock.calls.length]).toEqual([3, 2]);

  seek(14);
  element.duration = 18;
  player.onLoaded();
  // The longer copy now covers source 15, so loading it is enough to go there and play.
  expect([element.currentTime, element.play.mock.calls.length]).toEqual([15, 3]);
});

it.each<[string, [number, number][], number]>([
  [
    'a cut before it',
    [
      [0, 2],
      [5, 20],
    ],
    7,
  ],
  ['a cut after it', [[0, 15]], 10],
  [
    'another order',
    [
      [9, 20],
      [0, 9],
    ],
    1,
  ],
  [
    'a cut that takes its picture out',
    [
      [0, 8],
      [11, 20],
    ],
    8,
  ],
  ['a cut of all that follows', [[0, 8]], 8],
])('keeps its paused picture through %s', (_, pieces, playhead) => {
  const { state, element, follow } = open(spansOf([0, 20]));
  state.playhead = 10;
  follow();
  follow(spansOf(...pieces));
  // The same cut followed a second time must not move the playhead again.
  follow(spansOf(...pieces));
  // The picture is source second 10. With 2 to 5 cut out it plays at 2 + (10 - 5) = 7; where 10
  // itself is cut, the playhead goes to 8, where the kept part before it ends.
  expect(state.playhead).toBe(playhead);
  const isCutOut = !pieces.some(([start, end]) => start <= 10 && 10 <= end);
  if (!isCutOut) expect(element.currentTime).toBe(10);
});
