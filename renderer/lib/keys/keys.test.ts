import { expect, it } from 'vitest';
import { shouldIgnoreKey } from './ignoredKeys.ts';
import { lastInput, noteInput, restorePreviousInputModality } from './inputModality.ts';
import { installSelectAllGuard } from './selectAllGuard.ts';

/** An element as far as the rules look at it: what its `closest` finds. */
const element = (tagName: string, ...matches: string[]) => ({
  tagName,
  closest: (selector: string) => (selector.split(',').some((one) => matches.includes(one)) ? {} : null),
});

it.each([
  ['a letter in a text field', 's', element('input'), true, true],
  ['Space on a button reached by keys', ' ', element('BUTTON', 'button'), true, true],
  ['Space on a button that was clicked', ' ', element('BUTTON', 'button'), false, false],
  [
    'Space on a piece of the timeline',
    ' ',
    element('DIV', '[role="button"]', '[data-space-plays]'),
    true,
    false,
  ],
  ['a letter on a button', 's', element('BUTTON', 'button'), true, false],
  ['a key without a target', 's', null, true, false],
])('%s', (_name, key, target, fromKeyboard, ignored) => {
  const event = { key, target: target as unknown as EventTarget, defaultPrevented: false };
  expect(shouldIgnoreKey(event, fromKeyboard)).toBe(ignored);
  expect(shouldIgnoreKey({ ...event, defaultPrevented: true }, fromKeyboard)).toBe(true);
});

it('remembers whether the user came by keys or by pointer', () => {
  noteInput('keydown', 'Tab');
  noteInput('keydown', 's');
  expect(lastInput()).toBe('keyboard');
  noteInput('pointerdown');
  noteInput('keydown', ' ');
  expect(lastInput()).toBe('pointer');
  noteInput('keydown', 'ArrowLeft');
  restorePreviousInputModality();
  expect(lastInput()).toBe('pointer');
});

it.each([
  ['Ctrl+A', false, { ctrlKey: true }, null, true],
  ['Ctrl+A in a text field', false, { ctrlKey: true }, element('INPUT'), false],
  ['Ctrl+Alt+A', false, { ctrlKey: true, altKey: true }, null, false],
  ['Command+A on a Mac', true, { metaKey: true }, null, true],
  ['Control+Command+A on a Mac', true, { metaKey: true, ctrlKey: true }, null, false],
])('%s', (_name, mac, modifiers, activeElement, stopped) => {
  const target = Object.assign(new EventTarget(), { document: { activeElement } });
  installSelectAllGuard(target as unknown as Window, mac);
  const event = Object.assign(new Event('keydown', { cancelable: true }), {
    key: 'a',
    shiftKey: false,
    altKey: false,
    metaKey: false,
    ctrlKey: false,
    ...modifiers,
  });
  target.dispatchEvent(event);
  expect(event.defaultPrevented).toBe(stopped);
});
