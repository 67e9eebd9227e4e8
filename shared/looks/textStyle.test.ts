/*
 * Pins the exact CSS that a title look turns into, from its box and strokes to its shadow copies
 * and font class. The tests share no state: most build a look with `look` and hand it to the
 * functions of textStyle.ts. `toMatchObject` checks just the listed properties, so absent ones
 * need checks of their own.
 */
import { expect, test } from 'vitest';
import type { TitleLook } from '../records/looks.ts';
import { title0 } from './defaultLooks.ts';
import { extrudeFilter, fontClassName, hexA, lineBgStyle, prefixFilter, textStyle } from './textStyle.ts';

/**
 * The size is fixed at 62, so the pixel values below don't hang on the default one; `patch` comes
 * last and may still replace it.
 */
const look = (patch: Partial<TitleLook>) => ({ ...title0(), size: 62, ...patch });

test('a box keeps its proportions on every surface', () => {
  expect(textStyle(look({}), 1, 1)).toMatchObject({
    fontSize: 62,
    lineHeight: 1.15,
    maxWidth: 972,
    borderRadius: '22.32px',
    background: 'rgba(0,0,0,0.72)',
    textShadow: '0 2px 6px rgba(0,0,0,.5)',
  });
  // The font size isn't rounded, so 62 * 0.3 keeps its floating-point tail; the shadow's lengths
  // are rounded to three places.
  expect(textStyle(look({}), 0.3, 0.3)).toMatchObject({
    fontSize: 18.599999999999998,
    textShadow: '0 0.6px 1.8px rgba(0,0,0,.5)',
  });
  expect(textStyle(look({ size: 4 }), 1, 1).fontSize).toBe(6);
  expect(textStyle(look({ bgPadEm: 0.2, bgRadiusEm: 0.3 }), 1, 1)).toMatchObject({
    padding: '0.2em 0.4em',
    borderRadius: '0.3em',
  });
});

test('strokes, tilt and spacing only where the look has them', () => {
  // A width or tilt of 0 is falsy, so its property is never spread in.
  const plain = Object.keys(
    textStyle(look({ strokeOn: true, strokeWidth: 0, tiltDeg: 0, align: 'center' }), 1, 1),
  );
  for (const key of ['WebkitTextStroke', 'transform', 'textAlign', 'filter', 'letterSpacing'])
    expect(plain).not.toContain(key);
  expect(
    textStyle(
      look({ strokeOn: true, tiltDeg: -3, align: 'left', trackingEm: 0.1, wordSpacingEm: 0.13 }),
      0.5,
      1,
    ),
  ).toMatchObject({
    WebkitTextStroke: '3.5px #000000',
    transform: 'rotate(-3deg)',
    textAlign: 'left',
    letterSpacing: '0.1em',
    wordSpacing: '0.13em',
  });
});

test('with bubbles every line has its own background', () => {
  const bubbles = look({ bgStyle: 'line' });
  expect(textStyle(bubbles, 1, 1)).toMatchObject({ background: 'transparent', lineHeight: 1.5 });
  expect(lineBgStyle(bubbles)).toMatchObject({ padding: '0.22em 0.528em', borderRadius: '0.85em' });
  expect(lineBgStyle(look({}))).toBeUndefined();
  expect(lineBgStyle({ ...bubbles, bgOn: false })).toBeUndefined();
});

test('the extruded shadow is a block of as many copies as its size needs', () => {
  // Splitting at ') ' cuts the bracket off every copy but the last. For 46, 0.07 * 46 + 0.5 = 3.72
  // gives 3 copies, each 0.07 / 3 = 0.0233em.
  const copies = [46, 62, 76, 120].map((size) => extrudeFilter(size, '#000').split(') '));
  expect(copies.map((steps) => [steps.length, steps[0]])).toEqual([
    [3, 'drop-shadow(0.0233em 0.0233em 0 #000'],
    [4, 'drop-shadow(0.0175em 0.0175em 0 #000'],
    [5, 'drop-shadow(0.014em 0.014em 0 #000'],
    [8, 'drop-shadow(0.0088em 0.0088em 0 #000'],
  ]);
  expect(prefixFilter(look({ shadow: 'extrude' }), '📍')).toBe(extrudeFilter(62, '#000000'));
  expect(prefixFilter(look({ shadow: 'extrude' }))).toBeUndefined();
  expect(prefixFilter(look({}), '📍')).toBeUndefined();
});

test('colours and font classes', () => {
  expect(hexA('#0A84FF', 1)).toBe('rgba(10,132,255,1)');
  // Short hex isn't doubled: padded with zeros, its digits are read in pairs as ff, f0 and 00. An
  // alpha that isn't finite becomes 1.
  expect(hexA('#fff', Number.NaN)).toBe('rgba(255,240,0,1)');
  expect(fontClassName({ font: 'anton' })).toBe('font-anton');
  expect(fontClassName({ font: 'anton', fontFamily: 'Lobster' })).toBe('');
  expect(fontClassName({ font: 'anton phone' })).toBe('');
});
