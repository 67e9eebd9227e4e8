import { expect, test } from 'vitest';
import { TEMPLATES } from './builtInLooks.ts';
import { decodePresets, encodePresets } from './shareCode.ts';

const bold = { name: 'Bold — жирный 🔥', config: TEMPLATES[13]!.config };
const code = encodePresets([{ ...bold, extra: 1 } as typeof bold]);
const body = code.slice('TXP1:'.length);
const bare = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64');

test('styles survive the journey', () => {
  expect(code).toBe(`TXP1:${bare({ v: 1, presets: [bold] })}`);
  const broken = ` ${code.slice(0, 40)}\r\n\t${code.slice(40)}\n`;
  for (const way of [code, broken, body, code.replace(/=+$/, ''), bare([bold])])
    expect(decodePresets(way)).toEqual([bold]);
});

const { music: _, ...noMusic } = bold.config;
test.each([
  ['nothing', ''],
  ['only white space', ' \n'],
  ['the prefix alone', 'TXP1:'],
  ['a prefix in lower case', code.replace('TXP1', 'txp1')],
  ['no Base64', 'TXP1:!!'],
  ['no JSON', `TXP1:${Buffer.from('{').toString('base64')}`],
  ['no list', bare({ v: 1 })],
  ['no valid entry', bare([null, { name: 1, config: bold.config }, { name: 'x', config: noMusic }])],
  ['five people', bare([{ name: 'x', config: { ...bold.config, peopleCount: 5 } }])],
])('refuses %s', (_name, wrong) => {
  expect(decodePresets(wrong)).toBeNull();
});
