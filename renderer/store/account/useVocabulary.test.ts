/*
 * Tests how corrections are loaded from and written to a stubbed localStorage, whose one text is
 * emptied before each test.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { useVocabulary } from './useVocabulary.ts';

let stored: string | null;
const storage = {
  getItem: () => stored,
  setItem: vi.fn((_key: string, text: string) => {
    stored = text;
  }),
};
vi.stubGlobal('localStorage', storage);
const { load, learn, forget } = useVocabulary.getState();
const terms = () => useVocabulary.getState().terms;
const TEH = { from: 'teh', to: 'the' };

beforeEach(() => {
  stored = null;
  load();
});

it.each([
  ['{"from":"teh","to":"the"}', []],
  ['[{"from"', []],
  ['[3,{"from":"teh","to":"the"},{"from":"adn"}]', [TEH]],
])('loads of %s what is a correction', (text, loaded) => {
  stored = text;
  load();
  expect(terms()).toEqual(loaded);
});

it('keeps corrections for the next start, or at least for this one', () => {
  learn('teh', 'the');
  learn('adn', 'and');
  // Forgets adn despite the capitals, so only teh is written.
  forget('ADN');
  expect(storage.setItem).toHaveBeenLastCalledWith('lumvex.vocabulary', JSON.stringify([TEH]));
  storage.setItem.mockImplementationOnce(() => {
    throw new Error('full');
  });
  // The failed write is swallowed: teh and wat stay in memory, though storage still holds teh
  // alone.
  learn('wat', 'what');
  expect(terms()).toHaveLength(2);
});
