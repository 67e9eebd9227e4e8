import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ShootPlan } from '../../../engine/multicam/shootPlan.ts';
import type { PassTiming } from '../../../engine/protocol/passTimer.ts';
import { engineCameras } from '../../../main/multicam/engineJob.ts';
import { ANALYSIS_FILE } from '../../../shared/multicam/workFiles.ts';
import type { MulticamJob, Rig, Shot } from '../../../shared/records/multicam.ts';
import { MASTER_STARTS_SEC, type Shoot } from '../../fixtures/shoot.ts';
import { startEngine } from '../engineProgram.ts';

/** The engine's multi-camera passes on one rig and work folder, without a host. */
export function shootPasses(rig: Rig, folder: string, env: NodeJS.ProcessEnv = {}) {
  mkdirSync(folder, { recursive: true });
  const planPath = join(folder, ANALYSIS_FILE);
  const start = (pass: string, change: Partial<MulticamJob> = {}) => {
    const job = { mode: 'multicam', ...engineCameras(rig), fastCut: true, deferPreviews: true, ...change };
    writeFileSync(join(folder, 'job.json'), JSON.stringify(job));
    return startEngine(['--job', join(folder, 'job.json'), '--pass', pass, '--workdir', folder], env);
  };
  return {
    planPath,
    start,
    plan: (path = planPath): ShootPlan => JSON.parse(readFileSync(path, 'utf8')),
    /** Fails with the pass's own message. */
    async run(pass: string, change?: Partial<MulticamJob>): Promise<PassTiming> {
      const { ended, lines, stderr } = await start(pass, change);
      await ended;
      const last = lines.at(-1);
      if (last?.type !== 'done') throw new Error(last?.message ?? stderr());
      return last.timing;
    },
  };
}

/** The share of the speech during which the talker's camera or the wide one is on. */
export function talkerShownShare({ said }: Shoot, shots: readonly Shot[]): number {
  let [shownSec, saidSec] = [0, 0];
  for (const { speaker, start, end } of said) {
    for (const shot of shots) {
      const sec = Math.max(
        0,
        Math.min(shot.end, end - MASTER_STARTS_SEC) - Math.max(shot.start, start - MASTER_STARTS_SEC),
      );
      saidSec += sec;
      if (shot.camera === 0 || shot.camera === speaker + 1) shownSec += sec;
    }
  }
  return shownSec / saidSec;
}

/** Processor seconds of the engine and its ffmpegs. */
export const cpuOf = ({ process_cpu_s, ffmpeg }: PassTiming): number =>
  process_cpu_s + ffmpeg.utime_s + ffmpeg.stime_s;
