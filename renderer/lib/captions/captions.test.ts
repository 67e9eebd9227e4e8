import { expect, it } from 'vitest';
import { captionPhrases } from '../../../shared/caption/phrases.ts';
import { setCut } from '../../../shared/cuts/wordEdits.ts';
import { overrideKey } from '../../../shared/cuts/wordKeys.ts';
import { caption0 } from '../../../shared/looks/defaultLooks.ts';
import { EMPTY_EDITS, type WordEdits } from '../../../shared/records/words.ts';
import { animKeyframes, stageAnimationStyle } from './animKeyframes.ts';
import { activeAt, captionBoundaries, captionKey, captionStep } from './captionClock.ts';
import { clipCaptionWords } from './captionWords.ts';
import { finishedWords, rawWordAtFinished } from './finishedCaptions.ts';
import { stageCaptionMotion } from './stageCaptionMotion.ts';

const said = ['One,', 'um', 'two', 'three'].map((text, index) => ({
  text,
  start: index + 1,
  end: index + 1.5,
}));

it('steps only where a caption can change, and lights a word from its onset', () => {
  const phrases = captionPhrases(said, 2);
  phrases[0]!.words[1]!.at = 1.8;
  const steps = [0.9, 1, 1.79, 1.9, 3, 9].map((t) => captionStep(captionBoundaries(phrases), t));
  expect(steps).toEqual([-Infinity, 1, 1, 1.8, 3, 4.5]);
  expect(steps.map((t) => captionKey(phrases, t, true))).toEqual(['-', '1:1', '1:1', '1:2', '3:1', '-']);
  expect(activeAt(phrases, 3)?.text).toBe('two three');
});

it('shows kept words as corrected: the clip’s own fix beats the recording’s, and that the vocabulary’s', () => {
  const [one, , two, three] = said.map(overrideKey) as [string, string, string, string];
  const words = said.map(({ text, ...times }) => ({ word: text, ...times }));
  const preview = { status: 'ready' as const, words, title: '', fillerWords: true as const };
  const recording = {
    clipsSource: '/talk.mp4',
    clipsOverrides: { [two]: 'b', [three]: 'b' },
    vocab: { [one]: 'a', [two]: 'a', [three]: 'a' },
  };
  const shown = (edits: WordEdits, path: string) =>
    clipCaptionWords({ preview, edits, clip: { path, keepAspect: true }, ...recording }).map(
      ({ text }) => text,
    );
  expect(shown({ ...EMPTY_EDITS, overrides: { [three]: 'c' } }, '/talk.mp4')).toEqual(['a', 'b', 'c']);
  expect(shown(setCut(EMPTY_EDITS, [said[2]!], true), '/other.mp4')).toEqual(['One', 'three']);
});

it('finds the transcript word behind a word of the finished cut', () => {
  const spanOf = (start: number, end: number, at: number) => ({ piece: { start, end }, start, end, at });
  const reordered = [spanOf(3, 5, 0), spanOf(0, 2, 2)];
  expect(finishedWords([spanOf(0, 5, 0)], said)).toBe(said);
  expect(finishedWords(reordered, said).map(({ start }) => start)).toEqual([0, 1, 3]);
  expect([3, 2].map((t) => rawWordAtFinished(reordered, said, t))).toEqual([said[0], undefined]);
  // A trim took the beginning of "One," away.
  expect(rawWordAtFinished([spanOf(1.2, 5, 0)], said, 0)).toBe(said[0]);
});

it.each([
  [{ anim: 'pop', karaoke: true }, 'cap-pop-word-30', [0, 25, 50, 75, 100], 4 / 30],
  [{ anim: 'pop', karaoke: false }, 'cap-pop-line-30', [0, 25, 50, 75, 100], 4 / 30],
  [{ anim: 'bounce', karaoke: true }, 'cap-bounce-word-30', [0, 25, 50, 75, 100], 0.132],
  [{ anim: 'rise', karaoke: true, tiltDeg: 2 }, 'cap-rise-line-tilt-30', [0, 20, 40, 60, 80, 100], 5 / 30],
] as const)('makes keyframes of the export’s stills for %j', (look, name, stops, durationSec) => {
  const keyframes = animKeyframes(look)!;
  expect(keyframes).toMatchObject({ name, durationSec: expect.closeTo(durationSec, 4) });
  expect(keyframes.rule.match(/[\d.]+(?=% \{)/g)?.map(Number)).toEqual(stops);
  expect(stageAnimationStyle(keyframes, 0.05)?.animation).toContain('step-end -0.05s both');
});

it('animates no word that the export draws without animation', () => {
  const look = { ...caption0(), anim: 'pop' as const };
  const moves = (end: number) =>
    stageCaptionMotion(captionPhrases([{ text: 'x', start: 1, end }])[0]!, look, 1).wordAnim;
  expect([1.1, 1.5].map(moves)).toEqual([false, true]);
});
