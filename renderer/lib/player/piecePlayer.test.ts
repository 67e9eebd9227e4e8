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
  const state = { playhead: 0, playing: false };
  const element = { currentTime: 0, paused: true, ended: false, play: vi.fn(async () => {}), pause: vi.fn() };
  let skip = (_to: number, _kind?: 'cut' | 'join' | 'end'): void => {};
  let jumps: readonly JumpSpan[] = [];
  const player = createPiecePlayer(
    {
      playhead: () => state.playhead,
      playing: () => state.playing,
      setPlayhead: (playhead) => Object.assign(state, { playhead }),
      setPlaying: (playing) => Object.assign(state, { playing }),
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
  const follow = (next = spans) => player.follow({ spans: next, cuts });
  player.attach(element);
  follow();
  const play = () => {
    state.playing = true;
    player.setPlaying(true);
  };
  return {
    player,
    state,
    element,
    follow,
    play,
    skip: (...to: Parameters<typeof skip>) => skip(...to),
    jumps: () => jumps,
  };
}

it('goes from piece to piece and stops at the end', () => {
  const { player, state, element, play, skip, jumps } = open(spansOf([10, 12], [2, 5]));
  expect(element.currentTime).toBe(10);
  play();
  element.currentTime = 11;
  player.onTimeUpdate();
  expect(state.playhead).toBe(1);
  expect(jumps()).toContainEqual({ start: 12, end: Number.POSITIVE_INFINITY, to: 2, kind: 'join' });

  element.currentTime = 2;
  skip(2, 'join');
  expect(state.playhead).toBe(2);
  element.currentTime = 5;
  player.onTimeUpdate();
  expect(state).toEqual({ playhead: 5, playing: false });
  play();
  expect([state.playhead, element.currentTime]).toEqual([0, 10]);
});

it.each([
  ['before', false],
  ['after', true],
])('plays the next piece when the file’s end is reported %s the last time update', (_, isUpdated) => {
  const { player, state, element, follow, play } = open(spansOf([18, 20], [2, 5], [8, 9]));
  play();
  Object.assign(element, { currentTime: 20, ended: !isUpdated });
  if (isUpdated) {
    player.onTimeUpdate();
    follow();
  }
  player.onEnded();
  expect([state, element.currentTime]).toEqual([{ playhead: 2, playing: true }, 2]);
  expect(element.play).toHaveBeenCalledTimes(2);
});

it('moves the picture at once for a far seek, and to the very frame when the playhead rests', () => {
  const { player, state, element, follow } = open(spansOf([10, 12], [2, 5]));
  state.playhead = 0.2;
  follow();
  expect(element.currentTime).toBe(10);
  player.rest();
  expect(element.currentTime).toBe(10.2);
  state.playhead = 4;
  follow();
  expect(element.currentTime).toBe(4);
});

it('stays with its picture when the pieces change place while it plays', () => {
  const { player, state, element, follow, play } = open(spansOf([10, 12], [2, 5]));
  play();
  element.currentTime = 11;
  player.onTimeUpdate();
  follow(spansOf([2, 5], [10, 12]));
  expect([state.playhead, element.currentTime]).toEqual([4, 11]);
});
