import { expect, test } from 'vitest';
import { askDrivesFirst } from '../../requests/askDrivesFirst.ts';
import type { Asker } from '../../requests/hostBridge.ts';
import { createDriveWatch } from './driveWatch.ts';
import { createMediaReads } from './mediaReads.ts';

test('reads that never end leave threads for other folders and for everything else', async () => {
  const read = createMediaReads(32);
  let stuck = 0;
  for (let count = 0; count < 40; count++)
    void read(`/silent/${count % 2}/take ${count}.mp4`, () => new Promise(() => stuck++));
  expect(await read('/local/talk.mp4', async () => 'bytes')).toBe('bytes');
  expect(stuck).toBe(8);
});

test('a handler hears of files on a silent drive under names that can not exist, until it answers again', async () => {
  let answer = () => {};
  const driveAnswers = createDriveWatch({
    limitMs: 10,
    ask: (path) =>
      path.startsWith('/silent/') ? new Promise<void>((resolve) => (answer = resolve)) : Promise.resolve(),
  });
  const handlers = askDrivesFirst(
    { multicamHasTranscript: (_: Asker, cameras: unknown) => cameras as boolean },
    driveAnswers,
  );
  const heard = () =>
    handlers.multicamHasTranscript({} as Asker, ['/local/a.mp4', { music: { track: '/silent/b.mp3' } }]);
  expect(await heard()).toEqual(['/local/a.mp4', { music: { track: '\0/silent/b.mp3' } }]);
  answer();
  await new Promise(setImmediate);
  const again = heard();
  answer();
  expect(await again).toEqual(['/local/a.mp4', { music: { track: '/silent/b.mp3' } }]);
});
