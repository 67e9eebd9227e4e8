/*
 * Follows a loosely typed page request through `previewAsk` and on to what is derived from it: the
 * ffmpeg arguments, the form fields and the cache key. `ask` fixes the path and the language, and
 * `keyOf` passes the parts on with a fake fingerprint, so no recording is read. One test sends the
 * same request through all three, so a changed option shows in each of them.
 */
import { expect, it } from 'vitest';
import { previewAsk, previewAudioArgv, previewFormFields, previewKeyFor } from './previewAsk.ts';

const ask = (trim: unknown, options: unknown = {}, durationSec: unknown = 1200) =>
  previewAsk('/a.mp4', durationSec, 'English', trim, options);
const keyOf = (
  { path, startSec, lengthSec, language, options }: ReturnType<typeof ask>,
  account: string | null = 'acc',
  fingerprint = async () => 'hash',
) => previewKeyFor(account, path, startSec, lengthSec, language, options, fingerprint);

it.each([
  [{ start: 30, end: 45 }, 1200, 30, 15],
  [{ start: 9, end: 9 }, 1200, 0, 600],
  [null, 20, 0, 20],
  [undefined, 0, 0, 600],
  [{ start: 0, end: 900 }, 'long', 0, 600],
])('hears of the window %j of %j seconds what starts at %d and lasts %d', (trim, duration, start, length) => {
  // A window whose end equals its start is ignored altogether: the start falls back to 0 and the
  // 1200 seconds are cut to 600.
  expect(ask(trim, {}, duration)).toMatchObject({ startSec: start, lengthSec: length });
});

it.each([
  [{ fillers: 'yes', speakers: { min: 3, max: 2 } }, {}],
  [{ fillers: true, speakers: { min: 1, max: 11 }, other: 1 }, { fillers: true }],
  [{ profile: 'street', speakers: { min: 1.5, max: 2 } }, { profile: 'street' }],
  [{ profile: 'stage', speakers: { min: 1, max: 10, mid: 5 } }, { speakers: { min: 1, max: 10 } }],
  ['street', {}],
])('takes of the options %j only what it knows', (options, known) => {
  // One bad speaker bound drops the pair, as a maximum of 11 does, but leaves the other options
  // alone.
  expect(ask(null, options).options).toEqual(known);
});

it.each([
  [{}, '64k', [['labels', '1']], ':l=1'],
  [{ speakers: { min: 1, max: 3 } }, '32k', [['speakers', '{"min":1,"max":3}']], ':sp=1-3'],
  [
    { profile: 'street', speakers: { min: 2, max: 2 }, fillers: true },
    '64k',
    [
      ['speakers', '{"min":2,"max":2}'],
      ['profile', 'street'],
      ['fillers', '1'],
    ],
    ':p=street:sp=2-2:f=1',
  ],
])('asks with the options %j', async (options, bitrate, fields, tags) => {
  const asked = ask({ start: 1.5, end: 31.9 }, options);
  const args = previewAudioArgv(asked, '/out.m4a');
  expect(args.slice(0, 6)).toEqual(['-y', '-ss', '1.5', '-i', '/a.mp4', '-vn']);
  expect(args.includes('-af')).toBe('profile' in options);
  expect(args.slice(-5)).toEqual(['-b:a', bitrate, '-t', '30.4', '/out.m4a']);
  // 31.9 - 1.5 gives 30.4 seconds. ffmpeg gets that as it is, the form gets it rounded to 30, and
  // the key counts hundredths: 150 and 3040.
  expect(previewFormFields(asked)).toEqual([['durationSec', '30'], ['language', 'English'], ...fields]);
  expect(await keyOf(asked)).toBe(`a=acc:hash:150:3040:English${tags}`);
});

it('has one key for windows that start within the same hundredth, and none without an account or a readable file', async () => {
  // 12.004 rounds to 1200 ticks like 12, but 12.006 to 1201. The length stays at 3000 ticks.
  const [key, same, other] = await Promise.all(
    [12, 12.004, 12.006].map((start) => keyOf(ask({ start, end: start + 30 }))),
  );
  expect([same === key, other === key]).toEqual([true, false]);
  const unreadable = async () => Promise.reject(new Error('gone'));
  expect([await keyOf(ask(null), null), await keyOf(ask(null), 'acc', unreadable)]).toEqual([null, null]);
});
