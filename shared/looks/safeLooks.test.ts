import { expect, test } from 'vitest';
import type { CaptionLook, PresetConfig, TitleLook } from '../records/looks.ts';
import { caption0, title0, wm0 } from './defaultLooks.ts';
import { safeText, withKnownLook } from './safeLooks.ts';

const caption = (patch: object) =>
  safeText(Object.freeze({ ...caption0(), ...patch }) as CaptionLook, title0()).caption;
const title = (patch: object) =>
  safeText(caption0(), Object.freeze({ ...title0(), ...patch }) as TitleLook).title;

test.each([
  ['a required colour falls back', { textHex: 'red;} body {display:none' }, { textHex: '#FFFFFF' }],
  ['any other colour goes', { accentHex: 'url(http://x)', shadowHex: 7 }, {}],
  ['short and bare colours stay', { bgHex: 'fff', accentHex: '#abcd' }, { bgHex: 'fff', accentHex: '#abcd' }],
  ['texts for numbers go', { tiltDeg: '12', lineHeightEm: Number.NaN, bgPadEm: 0.2 }, { bgPadEm: 0.2 }],
  ['a size must be a number', { size: '9px;color:red', strokeWidth: null, bgOpacity: {} }, {}],
  ['and one that can be drawn', { size: 1e9, shadow: 'extrude' }, { size: 120, shadow: 'extrude' }],
  ['a place lies in the frame', { position: { cx: '0); x', cy: 1e308 } }, { position: { cx: 0.5, cy: 1 } }],
  [
    'numbers stay where text can be read',
    { strokeWidth: -1000, lineHeightEm: 1e7, emphasisScale: 1e6, wordsPerCaption: 1e9, tiltDeg: 12 },
    { strokeWidth: 0, lineHeightEm: 2.2, emphasisScale: 2.5, wordsPerCaption: 6, tiltDeg: 12 },
  ],
  ['lines without end are phrased by sense', { wordsPerCaption: JSON.parse('1e999') }, {}],
  ['alignment', { align: 'justify' }, {}],
  ['a family keeps its quotes closed', { fontFamily: 'A", x', fontFile: '/f.ttf' }, {}],
  ['one font file is one text', { emphasisFontFamily: 'Lobster', emphasisFontFile: ['/f'] }, {}],
  [
    'a good family stays',
    { fontFamily: 'Open Sans', fontFile: '/f.ttf' },
    { fontFamily: 'Open Sans', fontFile: '/f.ttf' },
  ],
  [
    'unknown choices go',
    { shadow: 'glow', karaokeStyle: 'neon', anim: 'typewriter', markerStroke: 1 },
    { anim: undefined },
  ],
  [
    'so do choices and flags of another kind',
    { blend: 'url(x)', caseMode: 7, bgStyle: {}, accentOn: 1e9, emphasisFont: ['x'], caseModes: 'newer' },
    { caseModes: 'newer' },
  ],
])('captions: %s', (_, patch, kept) => {
  expect(caption(patch)).toEqual({ ...caption0(), ...kept });
});

test.each([
  [{ prefix: 'x'.repeat(16), wordSpacingEm: 1, anim: 'typewriter' }, true],
  [{ prefix: '📍'.repeat(9) }, false],
  [{ wordSpacingEm: 1.01 }, false],
  [{ wordSpacingEm: '0.5' }, false],
  [{ anim: 'pop' }, false],
])('titles: %o kept: %s', (patch, kept) => {
  expect(title(patch)).toEqual({ ...title0(), ...(kept ? patch : {}) });
});

test('a style reaches for no network path and no foreign kind of file', () => {
  const config: PresetConfig = {
    style: 'S',
    caption: caption0(),
    title: title0(),
    watermark: { ...wm0(), png: '\\\\host\\share\\logo.png' },
    music: { track: '/etc/passwd', volume: 0.1 },
  };
  expect(withKnownLook(config)).toEqual({ ...config, watermark: wm0(), music: null });
  const good = {
    ...config,
    watermark: { ...wm0(), png: 'C:\\logo.PNG' },
    music: { track: 'a.MP3', volume: 0.1 },
  };
  expect(withKnownLook(good)).toEqual(good);
  expect(withKnownLook({ ...good, music: { track: 'a.mp3', volume: 99 } }).music?.volume).toBe(0.5);
});
