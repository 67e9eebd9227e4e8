/*
 * Pins that the exported title equals the one on the stage. An AI title is exported as a fixed
 * user title with its intensity already applied, and only a missing transcript leaves the look
 * untouched.
 */
import { expect, test } from 'vitest';
import { title0 } from '../../../shared/looks/defaultLooks.ts';
import { shownTitle, stageTitleText } from './stageTitle.ts';

const LONG = 'Nobody wants to pay for the same software twice';

test.each([
  ['ai', 'accurate', 'Say no.', 'Say no.'],
  ['ai', 'exaggerated', 'Say no.', 'Say no!'],
  ['ai', 'super', 'Say no', "You won't believe this: Say no!"],
  ['ai', 'super', LONG, `${LONG}!!!`],
  ['user', 'super', 'Say no', 'Mine'],
] as const)('the export has the title of the stage: %s, %s, %s', (mode, intensity, aiTitle, text) => {
  // `Mine` differs from each AI title, so a wrong choice of source shows.
  const title = { ...title0(), text: 'Mine', mode, intensity };
  expect(stageTitleText(title, aiTitle)).toBe(text);
  expect(shownTitle(title, aiTitle)).toMatchObject({ mode: 'user', text });
});

test('without a good title both show the text of the look; without a transcript the engine writes one', () => {
  const title = { ...title0(), intensity: 'super' as const };
  expect(stageTitleText(title, '')).toBe(title.text);
  // The empty title falls back to the look's text, yet the mode still becomes `user`.
  expect(shownTitle(title, '')).toEqual({ ...title, mode: 'user' });
  expect(shownTitle(title, null)).toBe(title);
});
