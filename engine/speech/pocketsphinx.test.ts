import { expect, test } from 'vitest';
import { createLogReader, type Utterance } from './pocketsphinx.ts';

const utterance = (name: string, ...lines: string[]): string =>
  [
    `INFO: batch.c(729): Decoding '${name}'`,
    'INFO: pocketsphinx.c(1168): welcome back (-13284)',
    'word                 start end   pprob ascr     lscr   lback',
    ...lines,
    `INFO: batch.c(760): ${name}: 11.99 seconds speech, 2.27 seconds CPU, 2.29 seconds wall`,
    '',
  ].join('\n');

test('reads words from the log, in whatever pieces it comes, and drops what music sounds like', () => {
  const log =
    utterance(
      '000001',
      '<s>                  0     12    1.000 -158720    0          1  ',
      'welcome              13    59    0.865 -946176    -544       2  ',
      'the(2)               60    80    1.001 -404480    -189       3  ',
      '[SPEECH]             81    104   1.000 -336896    -95        3  ',
    ) +
    utterance(
      '000002',
      "i've                 249   302   0.819 -2144256   -438       1  ",
      '[SPEECH]             303   345   1.001 -243712    -524288    1  ',
    );
  const heard: Utterance[] = [];
  const read = createLogReader((utterance) => heard.push(utterance));
  for (let at = 0; at < log.length; at += 37) read(log.slice(at, at + 37));
  expect(heard).toEqual([
    {
      name: '000001',
      words: [
        { text: 'welcome', start: 0.13, end: 0.6 },
        { text: 'the', start: 0.6, end: 0.81 },
      ],
    },
    { name: '000002', words: [] },
  ]);
});
