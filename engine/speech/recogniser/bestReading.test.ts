import { expect, test } from 'vitest';
import { bestReading, END, type Reading } from './bestReading.ts';

/** What a model would say: after these tokens, each of these comes with this probability. */
type Model = Record<string, Record<number, number>>;

/** Reads on by the model's table; a text that it doesn't know goes on with its entry for "…". */
async function read(model: Model, most = 50): Promise<Reading> {
  let said: number[] = [];
  return bestReading(async (open, kept) => {
    said = [...kept.map((place) => said[place]!), ...open.map(({ tokens }) => tokens.at(-1)!)];
    for (const { tokens, places } of open) {
      expect(
        places.map((place) => said[place]),
        'each reading finds its own tokens',
      ).toEqual(tokens);
    }
    return open.map(({ tokens }) =>
      Object.entries(model[tokens.slice(1).join(' ')] ?? model['…']!).map(([token, probability]) => ({
        token: Number(token),
        logProbability: Math.log(probability),
      })),
    );
  }, most);
}

test.each<[string, Model, number[]]>([
  ['the likeliest token', { '': { 5: 0.8, 6: 0.2 }, '…': { [END]: 1 } }, [5, END]],
  [
    'an unlikely one that fits what follows',
    { '': { 5: 0.6, 6: 0.4 }, '5': { 7: 0.3, 8: 0.3 }, '6': { 9: 0.9 }, '…': { [END]: 1 } },
    [6, 9, END],
  ],
  [
    'a long text rather than an early end',
    { '': { 5: 0.9, [END]: 0.1 }, '5': { 6: 0.9 }, '5 6': { 7: 0.9 }, '…': { [END]: 0.9 } },
    [5, 6, 7, END],
  ],
])('chooses %s', async (_, model, tokens) => {
  expect((await read(model)).tokens.slice(1)).toEqual(tokens);
});

test('goes on without a reading that runs in a circle', async () => {
  const tokens = Array.from({ length: 20 }, (_, at) => 10 + at);
  const said = tokens.map((token, at) => [tokens.slice(0, at).join(' '), { [token]: 0.8, 5: at ? 0 : 0.9 }]);
  const model = { ...Object.fromEntries(said), [tokens.join(' ')]: { [END]: 0.8 }, '…': { 5: 0.9 } };
  expect((await read(model)).tokens.slice(1)).toEqual([...tokens, END]);
});

test('gives up without an end in a circle, and after the most tokens', async () => {
  expect((await read({ '…': { 5: 0.9 } })).tokens).toHaveLength(18);
  expect((await read({ '…': { 5: 0.9 } }, 6)).tokens).toHaveLength(7);
});
