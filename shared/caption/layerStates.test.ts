import { expect, test } from 'vitest';
import { caption0, title0 } from '../looks/defaultLooks.ts';
import type { CaptionLook, TitleLook } from '../records/looks.ts';
import type { CaptionPhrase, OverlayOutput } from '../records/overlays.ts';
import { activeGroupAt, captionStates, highlightGroups } from './captionStates.ts';
import { captionLayerStates, layerStates } from './layerStates.ts';

const phrase = (start: number, end: number, ...at: number[]): CaptionPhrase => ({
  text: '',
  start,
  end,
  words: at.map((time, index) => ({ text: `w${index}`, start: time, end: time + 0.1 })),
});
const worked = phrase(1, 2.2, 1, 1.1, 1.35, 1.8);

const stills = (look: Partial<CaptionLook>, phrases = [worked], fps = 30) =>
  captionLayerStates({ style: { ...caption0(), ...look }, phrases }, fps).map(
    ({ start, end, paintT, poseTarget, state }) => [
      Number(start.toFixed(3)),
      Number(end.toFixed(3)),
      paintT ??
        poseTarget ??
        state.words
          .filter(({ active }) => active)
          .map(({ text }) => text)
          .join(),
    ],
  );

test('a line lights in groups, ahead of the sound', () => {
  expect(stills({})).toEqual([
    [0.96, 1.31, 'w0,w1'],
    [1.31, 1.76, 'w2'],
    [1.76, 2.2, 'w3'],
  ]);
  expect(stills({ karaoke: false })).toEqual([[0.96, 2.2, '']]);
  expect(stills({}, [phrase(0.01, 1)])).toEqual([[0, 1, '']]);
});

test('words pop in on whole frames, and then rest', () => {
  expect(stills({ anim: 'pop' }).slice(0, 6)).toEqual([
    [0.96, 1, 'word'],
    [1, 1.033, 'word'],
    [1.033, 1.067, 'word'],
    [1.067, 1.1, 'word'],
    [1.1, 1.31, 'w0,w1'],
    [1.31, 1.367, 'word'],
  ]);
  expect(stills({ anim: 'pop' }, [worked], 60)).toEqual(stills({ anim: 'pop' }));
  expect(stills({ anim: 'pop', karaoke: false })[0]).toEqual([0.96, 1, 'line']);
  // Too short to move.
  expect(stills({ anim: 'pop' }, [phrase(1, 1.15, 1)])).toHaveLength(1);
});

test('a line rises once, across its lit words', () => {
  const rising = stills({ anim: 'rise' });
  expect(rising.filter(([, , what]) => what === 'line')).toHaveLength(5);
  expect(rising.filter(([start]) => (start as number) >= 1.31)).toHaveLength(2);
});

test.each<Partial<CaptionLook>>([
  { anim: 'rise' },
  { anim: 'pop' },
  { anim: 'bounce' },
  { karaokeStyle: 'highlighter' },
])('a caption that begins with the video is there at once: %j', (look) => {
  const opening = stills(look, [phrase(0, 1, 0, 0.4)]).filter(([start]) => (start as number) < 0.36);
  expect([opening[0]![0], ...new Set(opening.map(([, , what]) => what))]).toEqual([0, 'w0']);
});

test('a line that begins with the video stays in place when its second word lights', () => {
  expect(stills({ anim: 'rise' }, [phrase(0, 1, 0, 0.2)], 25).at(-2)).toEqual([0.16, 0.2, 'w1']);
});

test('the highlighter is drawn in two stills for each word', () => {
  expect(stills({ karaokeStyle: 'highlighter' }).slice(0, 3)).toEqual([
    [0.96, 1, 0.125],
    [1, 1.033, 0.375],
    [1.033, 1.31, 'w0,w1'],
  ]);
});

test('bounce keeps its own clock', () => {
  expect(stills({ anim: 'bounce' }).slice(0, 5)).toEqual([
    [0.96, 0.993, 'word'],
    [0.993, 1.026, 'word'],
    [1.026, 1.059, 'word'],
    [1.059, 1.092, 'word'],
    [1.092, 1.31, 'w0,w1'],
  ]);
});

test('groups: fast words light together, times stay in order', () => {
  const groups = (...args: Parameters<typeof phrase>) =>
    highlightGroups(phrase(...args)).map(({ start, end, from, to }) => [start, end, from, to]);
  expect(groups(1, 1.15, 1, 1.1)).toEqual([[1, 1.15, 0, 1]]);
  expect(groups(1, 2, 1, 1.5, 1.9)).toEqual([
    [1, 1.5, 0, 0],
    [1.5, 2, 1, 2],
  ]);
  expect(groups(1, 2, 1, 1.5, 1.2, 3)).toEqual([
    [1, 1.5, 0, 0],
    [1.5, 2, 1, 3],
  ]);
  expect(activeGroupAt(worked, 0.9)).toBeNull();
  expect(activeGroupAt(worked, 9)).toMatchObject({ index: 2, from: 3 });
  expect(captionStates([phrase(1, 2)], true)).toHaveLength(1);
});

const output = (patch: Partial<OverlayOutput>): OverlayOutput => ({
  id: 'a',
  baseVideo: '',
  outputPath: '',
  playW: 1080,
  playH: 1920,
  fps: 30,
  durationSec: 4,
  caption: { style: caption0(), phrases: [] },
  ...patch,
});
const typing = (text: string, look: Partial<TitleLook> = {}) =>
  layerStates(output({ title: { style: { ...title0(), anim: 'typewriter', ...look }, text } })).map(
    (state) => ['typed' in state && state.typed, Number(state.end.toFixed(3))],
  );

test('a typing title has a picture for each step that adds ink', () => {
  expect(typing('a b')).toEqual([
    [2, 0.2],
    [3, 4],
  ]);
  expect(typing('  ')).toEqual([]);
  expect(typing('', { prefix: '📍' })).toEqual([[1, 4]]);
});

test('layers in drawing order, empty ones left out', () => {
  const position = { cx: 0.5, cy: 0.5 };
  const kinds = layerStates(
    output({
      title: { style: title0(), text: '' },
      streetTitle: { text: ' ', position, scale: 1 },
      watermark: { png: null, text: '@me', position, opacity: 1, scale: 1 },
      imageReveal: { png: 'a.png', transition: 'fadeIn', holdSec: 1, position, scale: 1 },
      caption: { style: caption0(), phrases: [worked] },
    }),
  ).map(({ kind }) => kind);
  expect([...new Set(kinds)]).toEqual(['title', 'watermark', 'reveal', 'caption']);
});
