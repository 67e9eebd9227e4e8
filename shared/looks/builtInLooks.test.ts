import { expect, test } from 'vitest';
import { placesItself, TEMPLATES, titleLookFor } from './builtInLooks.ts';
import { caption0 } from './defaultLooks.ts';
import { isPresetConfig } from './presetConfig.ts';
import { withKnownLook } from './safeLooks.ts';

test('each built-in look has the title that follows from its caption', () => {
  const titles = TEMPLATES.map(({ name, config: { title } }) => [
    name,
    title.size,
    title.emphasisOn ? title.emphasisHex : undefined,
  ]);
  expect(titles).toEqual([
    ['Studio', 74, undefined],
    ['Heavy', 78, '#FFE500'],
    ['Crisp', 69, '#5CFFB8'],
    ['Block', 71, '#7C5CFF'],
    ['Marker', 74, '#FFE81F'],
    ['Underline', 69, '#FF3D7F'],
    ['Soft', 61, '#111111'],
    ['Subtitle', 59, undefined],
    ['Bubble', 56, undefined],
    ['Editorial', 71, undefined],
    ['Elegant', 108, '#FFC95E'],
    ['Tall', 113, '#3DDCFF'],
    ['Focus', 80, undefined],
    ['Comic', 105, '#FFE500'],
    ['Chunky', 74, '#FF9F1C'],
    ['Minimal', 69, undefined],
    ['Skyline', 45, undefined],
  ]);
  expect(TEMPLATES[9]!.config.title).toMatchObject({ emphasisOn: true, emphasisScale: 2, emojiOn: false });
  expect(placesItself('Skyline')).toBe(true);
  expect(placesItself('Skyline 2')).toBe(false);
});

test('every built-in look passes the gate unchanged', () => {
  for (const { config } of TEMPLATES) {
    expect(isPresetConfig(config)).toBe(true);
    expect(withKnownLook(config)).toEqual(config);
  }
});

test('title sizes stay within 12 to 120 and white on white is no emphasis', () => {
  const title = (patch: object) => titleLookFor({ ...caption0(), ...patch });
  expect([118, 4, 60].map((size) => title({ size }).size)).toEqual([120, 12, 74]);
  expect(title({ karaokeHex: '#ffffff' }).emphasisOn).toBeUndefined();
  expect(title({ karaokeStyle: 'highlighter' }).emphasisHex).toBe('#00E5FF');
});
