// The fast cut against hearing alone, and the render against a bare encode, on three cameras with real faces in 720p.
// The fewest samples cost the same for any length, so judge the fast cut with TESSARY_SHOOT_MINUTES=10 or more.
// The footage is made once, which takes some minutes.
import { mkdtempSync, rmSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { pictureEncoding, soundEncoding } from '../../engine/compose/encoding.ts';
import { createFfmpeg } from '../../engine/ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../../engine/protocol/passTimer.ts';
import { cpuOf, shootPasses, talkerShownShare } from '../drivers/passes/shootPasses.ts';
import { makeShoot } from '../fixtures/shoot.ts';

const MINUTES = Number(process.env.TESSARY_SHOOT_MINUTES) || 2;
const folder = mkdtempSync(join(tmpdir(), 'tessary-speed-'));

try {
  const shoot = await makeShoot({ seconds: MINUTES * 60, height: 720 });
  const wide = shoot.rig[0]![0]!;
  const passes = shootPasses(shoot.rig, folder, { LUMVEX_THREADS: String(availableParallelism()) });

  const hearing = await passes.run('transcribe', { input: wide, voices: { min: 1, max: 10 } } as object);
  const fastCut = await passes.run('all');
  const stages = fastCut.stages.map(({ stage, t0, t1 }) => `${stage} ${(t1 - t0).toFixed(1)} s`);
  console.log(`  hearing alone ${hearing.wall_s.toFixed(1)} s; fast cut: ${stages.join(', ')}`);
  console.log(`fast cut to hearing alone: ${(fastCut.wall_s / hearing.wall_s).toFixed(2)} (at most 1.5)`);
  console.log(
    `talker or wide shown: ${(100 * talkerShownShare(shoot, passes.plan().shots)).toFixed(1)} % (at least 90)`,
  );

  const render = await passes.run('render', { outputPath: join(folder, 'master.mp4') });
  const master = await createFfmpeg({
    engineHome: folder,
    signal: AbortSignal.any([]),
    timer: createPassTimer(''),
  }).probe(join(folder, 'master.mp4'));
  const rate = master.video!.frameRate;
  const timer = createPassTimer('bare');
  await createFfmpeg({ engineHome: folder, signal: AbortSignal.any([]), timer }).run([
    ...['-i', wide, '-r', `${rate.num}/${rate.den}`, ...pictureEncoding('balanced', rate), ...soundEncoding],
    join(folder, 'bare.mp4'),
  ]);
  const bare = timer.timing();
  console.log(`  render ${render.wall_s.toFixed(1)} s, bare encode ${bare.wall_s.toFixed(1)} s`);
  console.log(`render to the bare encode: ${(render.wall_s / bare.wall_s).toFixed(2)} (at most 1.15)`);
  console.log(`the same in processor time: ${(cpuOf(render) / cpuOf(bare)).toFixed(2)}`);
} finally {
  rmSync(folder, { recursive: true, force: true });
}
