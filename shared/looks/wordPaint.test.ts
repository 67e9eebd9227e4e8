/*
 * Checks how the words of a caption line get their colours and faces, and how the karaoke
 * highlighter moves over a spoken word. The first tests pin which words are picked as emphasised
 * or small; `wordPaint` then turns those picks and the `lit` flags into styles. The last test
 * covers the same wipe both as a style at a given time and as CSS keyframes.
 */
import { expect, test } from 'vitest';
import type { CaptionLook } from '../records/looks.ts';
import { caption0 } from './defaultLooks.ts';
import { minorWordIndices, pickEmphasisIndex } from './emphasis.ts';
import { karaokeWipeCss, karaokeWordStyle, wipeAnimation } from './karaoke.ts';
import { wordPaint } from './wordPaint.ts';

// A number wins over capitals and over a longer word, capitals tell nothing when the whole line
// has them, and of two equally long words the first is taken.
test.each([
  ['I made $250 TODAY', '$250'],
  ['He said STOP twice', 'STOP'],
  ['WE WON THE CUP', undefined],
  ['something amazing happened', 'happened'],
  ['seven eight', 'seven'],
  ['—— !!', undefined],
  ['about 1,000 people', '1,000'],
  ['это просто невероятно', 'невероятно'],
])('the word that stands out of "%s"', (line, expected) => {
  const words = line.split(' ');
  expect(words[pickEmphasisIndex(words)]).toBe(expected);
});

test('small words', () => {
  // The comma doesn't keep 'to,' from counting as small, but a number, bare punctuation and the
  // three-letter 'the' stay out.
  expect(minorWordIndices(["it's", 'I', '42', 'to,', '...', 'the'])).toEqual([1, 3]);
});

const look = (patch: Partial<CaptionLook>): CaptionLook => ({ ...caption0(), ...patch });
const colours = (patch: Partial<CaptionLook>, lit: boolean[]) =>
  wordPaint(look(patch), ['I', 'saw', 'everything'], lit).map(({ style }) => style.color);

test('a spoken word’s colour goes before emphasis, and that before the accent', () => {
  const patch = { emphasisOn: true, emphasisHex: '#111111', accentOn: true };
  // 'I' is a small word and gets the accent, 'saw' keeps the text colour, and 'everything' is the
  // emphasised one.
  expect(colours(patch, [])).toEqual(['#FF3B30', '#FFFFFF', '#111111']);
  expect(colours(patch, [true, false, true])).toEqual(['#00E5FF', '#FFFFFF', '#00E5FF']);
  expect(colours({ ...patch, karaoke: false }, [true, true, true])).toEqual(colours(patch, []));
});

test('the emphasised word has its own face and keeps the case of its line', () => {
  // A line of one word makes that word the emphasised one, so the first entry is enough.
  const paint = (patch: Partial<CaptionLook>) =>
    wordPaint(look({ emphasisOn: true, ...patch }), ['wonderful'])[0]!;
  expect(paint({ emphasisFont: 'instrument', emphasisScale: 2, caseMode: 'upper' })).toEqual({
    className: 'cap-em font-instrument',
    style: { color: '#FFFFFF', fontSize: '2em', textTransform: 'uppercase' },
  });
  expect(paint({ emphasisFont: 'anton', emphasisFontFamily: 'Lobster', emphasisUnderline: true })).toEqual({
    className: 'cap-em',
    style: { color: '#FFFFFF', fontFamily: '"Lobster"', textDecoration: 'underline' },
  });
});

test('the highlighter grows from the left and turns the ink on its way', () => {
  const marker = look({ karaokeStyle: 'highlighter', karaokeBgHex: '#FFE81F' });
  // At 0.125 the marker covers 41.7% and the ink is still the old one; by 0.375 it is full and the
  // ink has turned.
  const at = [0.125, 0.375, 1].map((t) => karaokeWordStyle(marker, t));
  expect(at.map(({ backgroundSize, color }) => [backgroundSize, color])).toEqual([
    ['41.7% 0.86em', '#FFFFFF'],
    ['100.0% 0.86em', '#00E5FF'],
    ['100.0% 0.86em', '#00E5FF'],
  ]);
  // The colour stays the same up to 60% and changes by 60.01%, so the ink flips instead of fading
  // through mixed colours.
  expect(karaokeWipeCss(marker)).toBe(
    '@keyframes caption-wipe { from { background-size: 0.0% 0.86em; color: #FFFFFF; } ' +
      '60% { background-size: 100.0% 0.86em; color: #FFFFFF; } 60.01% { color: #00E5FF; } ' +
      'to { background-size: 100.0% 0.86em; color: #00E5FF; } }',
  );
  expect(karaokeWipeCss({ ...marker, karaoke: false })).toBe('');
  // The negative delay starts the animation 0.02s into its run, for a word already being spoken.
  expect(wipeAnimation(0.02)).toBe('caption-wipe 0.066s linear -0.02s forwards');
  expect(wipeAnimation()).toBe('caption-wipe 0.066s linear forwards');
});
