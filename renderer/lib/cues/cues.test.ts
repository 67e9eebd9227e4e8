import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { AiWord } from './aiWords.ts';
import { aiWordsOf, clipWord } from './aiWords.ts';
import { fetchCues } from './fetchCues.ts';
import { sanitizeCues } from './sanitizeCues.ts';

const autoEdit = vi.hoisted(() => vi.fn());
vi.mock('../api/api.ts', () => ({ api: { autoEdit } }));

/** Words of 0.3 s, one after another. */
const said = (text: string, at = 0): AiWord[] =>
  text.split(' ').map((w, i) => ({ w, s: at + i * 0.3, e: at + i * 0.3 + 0.3 }));
const runs = (...pairs: [number, number][]) => pairs.map(([from, to]) => ({ from, to }));

describe('an answer keeps its false starts', () => {
  const restart = said('so I went so I think we all know that it was a very good day to go out there');
  const twice = said('we we had had to to go far out into the big blue sea with a boat today');
  const long = said(`${'a b c d e f g h i j k l m '.repeat(2)}${'x '.repeat(80)}end`);
  it.each([
    ['that the speaker says again', restart, runs([0, 2]), runs([0, 2])],
    ['but no others', restart, runs([3, 5]), []],
    ['only within the list', restart, runs([5, 3], [-1, 0], [0.5, 2], [0, 99]), []],
    [
      'one after another, up to a share of the words',
      twice,
      runs([2, 2], [0, 0], [0, 1]),
      runs([0, 0], [2, 2]),
    ],
    ['up to twelve words', long, runs([0, 12]), []],
  ])('%s', (_, words, falseStarts, kept) => {
    expect(sanitizeCues({ falseStarts, moments: 'none' }, words).falseStarts).toEqual(kept);
  });

  it('of which a shorter one may still fit when a longer one does not', () => {
    const words = said('I was I was he is he is the the one two three four five six seven eight nine ten');
    expect(words).toHaveLength(20);
    expect(sanitizeCues({ falseStarts: runs([0, 1], [4, 5], [8, 8]) }, words).falseStarts).toEqual(
      runs([0, 1], [8, 8]),
    );
  });

  it('unless they last too long', () => {
    const slow = said('so I think so I know').map(({ w, s, e }) => ({ w, s: s * 6, e: e * 6 }));
    expect(sanitizeCues({ falseStarts: runs([0, 2]) }, [...slow, ...said('x '.repeat(30), 90)])).toEqual({
      falseStarts: [],
      moments: [],
    });
  });
});

it('keeps moments apart, and each once', () => {
  const words = [3, 10, 19].flatMap((at) => said('wow', at));
  const moments = [2, 0, 1, 0, 7, 'x'].map((at) => ({ at }));
  expect(sanitizeCues({ moments }, words).moments).toEqual([{ at: 0 }, { at: 2 }]);
  expect(sanitizeCues([], words)).toEqual({ falseStarts: [], moments: [] });
});

it('sends words as they read, and never half a character', () => {
  const words = [{ text: 'teh', start: 1, end: 2 }];
  expect(aiWordsOf(words, { '1000|teh': 'the' })).toEqual([{ w: 'the', s: 1, e: 2 }]);
  expect(clipWord('a'.repeat(70))).toHaveLength(64);
  expect(clipWord(`${'a'.repeat(63)}😀`)).toBe('a'.repeat(63));
});

describe('asking the service', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    autoEdit.mockReset().mockResolvedValue({ moments: [{ at: 0 }] });
  });
  afterEach(() => vi.useRealTimers());
  const cues = { falseStarts: [], moments: [{ at: 0 }] };

  it('happens once for the same words and language, until 200 others have been asked', async () => {
    expect(await fetchCues([], 'English')).toEqual({ falseStarts: [], moments: [] });
    for (let i = 0; i < 2; i++) expect(await fetchCues(said('hello'), 'English')).toEqual(cues);
    expect(autoEdit).toHaveBeenCalledTimes(1);
    for (let i = 0; i < 200; i++) await fetchCues(said(`other ${i}`), 'English');
    await fetchCues(said('hello'), 'English');
    expect(autoEdit).toHaveBeenCalledTimes(202);
  });

  it('gives up after a while, or when it fails, and asks again the next time', async () => {
    autoEdit.mockRejectedValueOnce(new Error('offline'));
    expect(await fetchCues(said('late'), 'English')).toBeNull();
    autoEdit.mockReturnValueOnce(new Promise(() => {}));
    const waiting = fetchCues(said('late'), 'English');
    await vi.advanceTimersByTimeAsync(15_000);
    expect(await waiting).toBeNull();
    expect(await fetchCues(said('late'), 'English')).toEqual(cues);
    expect(vi.getTimerCount()).toBe(0);
  });
});
