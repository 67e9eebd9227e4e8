/*
 * Runs the real passes over six separately dropped files and checks the plan they make. Four files
 * come from one generated shoot; two strays are built from `anna`, one without sound and one with
 * a different recording under its picture. The strays must end with a low `syncConfidence` and
 * appear in no shot.
 */
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { shootPasses, talkerShownShare } from '../../tests/drivers/passes/shootPasses.ts';
import { scratchFolder } from '../../tests/drivers/scratchFolder.ts';
import { conversation, recorded } from '../../tests/fixtures/conversation.ts';
import { writeSound } from '../../tests/fixtures/realVoices.ts';
import { makeShoot } from '../../tests/fixtures/shoot.ts';

const folder = scratchFolder();

/** What follows `-i` says which streams of the inputs go into the copy. */
function copied(name: string, ...args: string[]): string {
  const path = join(folder, name);
  // The picture is copied, not encoded again, and `-shortest` ends the file with its shorter
  // stream. A failing ffmpeg throws here and stops the test.
  execFileSync('ffmpeg', ['-v', 'error', ...args, '-c:v', 'copy', '-shortest', path]);
  return path;
}

test('of cameras that were dropped one by one, only those in step are cut', async () => {
  const shoot = await makeShoot();
  const [wide, anna, carlo1, carlo2] = shoot.rig.flat() as [string, string, string, string];
  const silent = copied('silent.mp4', '-ss', '5.7', '-i', anna, '-an');
  const other = { startSec: 155, seconds: 40, driftPpm: 0, gains: [0.5, 0.5], noise: 0.003 };
  const sound = await writeSound(join(folder, 'other.wav'), recorded(await conversation(200), other));
  const stranger = copied('stranger.mp4', '-i', anna, '-i', sound.path, '-map', '0:v', '-map', '1:a');

  const passes = shootPasses(
    [wide, anna, carlo1, carlo2, silent, stranger].map((path) => [path]),
    join(folder, 'work'),
  );
  await passes.run('all');
  const { cameras, shots, speakerParts } = passes.plan();
  // Same order as the paths above, so the last two are `silent` and `stranger`.
  expect(cameras.map(({ syncConfidence }) => syncConfidence > 0.5)).toEqual([
    ...[true, true, true, true],
    ...[false, false],
  ]);
  expect(speakerParts).toMatchObject([{ sure: true, cameras: { 0: 1 } }]);
  // Equal sets check both ways: each camera in step is used, and 4 and 5 never are.
  expect(new Set(shots.map(({ camera }) => camera))).toEqual(new Set([0, 1, 2, 3]));
  // The two `carlo` files are cameras 2 and 3 here; 3 becomes 2, while 0 and 1 stay.
  const asOneCamera = shots.map((shot) => ({ ...shot, camera: Math.min(2, shot.camera) }));
  expect(talkerShownShare(shoot, asOneCamera)).toBeGreaterThan(0.9);
});
