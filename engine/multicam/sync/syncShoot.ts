import { basename, join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { footageSignature } from '../../../shared/multicam/footage.ts';
import type { Rig } from '../../../shared/records/multicam.ts';
import { breaksOff } from '../../ffmpeg/breaksOff.ts';
import { PassError } from '../../protocol/pass.ts';
import { type PlacedFile, placedFiles } from '../placement.ts';
import { analysisScratch, inScratchFolder } from '../scratchFolder.ts';
import { footageFacts, replaceFile, reusablePlan, type ShootPlan } from '../shootPlan.ts';
import { inParallel, type ShootRun } from '../shootRun.ts';
import { type Envelope, loadEnvelope, saveEnvelope, talkLevelDb } from './envelope.ts';
import { type HeardFile, listen } from './listen.ts';
import { matchSound } from './matchSound.ts';
import { placeFiles, type ShootFile } from './placeFiles.ts';
import { syncedPlan } from './syncedPlan.ts';

/** The plan as it stands after syncing. Kept apart, so that measuring a shoot never touches the real one. */
const SYNCED_FILE = 'multicam.sync.json';

interface ReadFile extends HeardFile {
  signature: string;
  writtenMs: number;
}

/** Decodes the files' sound side by side, and lends it to the work. */
function withSound<T>(
  run: ShootRun,
  paths: readonly string[],
  work: (heard: Map<string, ReadFile>) => Promise<T>,
) {
  return inScratchFolder(analysisScratch(run.workFolder), async (folder) => {
    const sources = await run.probeAll(paths);
    const totalSec = sources.reduce((sum, { media }) => sum + media.durationSec, 0);
    const heard = new Map<string, ReadFile>();
    let heardSec = 0;
    const onSec = (sec: number): void => {
      heardSec += sec;
      run.progress('sync', (0.9 * heardSec) / totalSec);
    };
    run.progress('sync', 0);
    await inParallel(run, [...sources.entries()], async ([index, source], signal) => {
      // Before reading: a file that changes meanwhile must not pass for the one that was heard.
      const facts = await footageFacts(source.path);
      const sound = await listen(source, join(folder, `${index}.raw`), { ffmpeg: run.ffmpeg, signal, onSec });
      heard.set(source.path, { ...sound, signature: footageSignature(facts), writtenMs: facts.mtimeMs });
    });
    return work(heard);
  });
}

/** Puts the cameras in step, unless an earlier run has. */
export async function syncShoot(run: ShootRun, rig: Rig): Promise<ShootPlan> {
  const { workFolder, signal } = run;
  run.progress('ingest', 0);
  const known = await reusablePlan(workFolder, rig, SYNCED_FILE);
  if (known) return known;
  const sources = await run.probeAll(rig.flat());
  const empty = sources.find(({ media }) => !(media.video.endSec > 0));
  if (empty)
    throw new PassError('ingest', `"${basename(empty.path)}" has no readable video: it has no length.`);
  if (!sources.some(({ path, media }) => media.audio && rig[0]!.includes(path)))
    throw new PassError('ingest', `"${basename(rig[0]![0]!)}" has no sound. Use another camera's sound.`);
  // The analysis would be paid for, and its episode could not be made.
  await inParallel(run, sources, async ({ path, media }) => {
    if (await breaksOff(run.ffmpeg, path, media, { start: 0, end: media.video.endSec }))
      throw new PassError(
        'ingest',
        `"${basename(path)}" breaks off before its end: it may be damaged. Copy it again, or leave it out.`,
      );
  });

  return withSound(run, rig.flat(), async (heard) => {
    const files = sources.map(
      ({ path, media }): ShootFile => ({
        path,
        camera: rig.findIndex((paths) => paths.includes(path)),
        durationSec: media.video.endSec,
        createdSec: media.createdMs === undefined ? null : media.createdMs / 1000,
        writtenSec: heard.get(path)!.writtenMs / 1000 - media.durationSec,
      }),
    );
    const placement = await placeFiles(files, async (a, b) => {
      // Lets a cancel and the heartbeat through between two comparisons.
      await nextTurn(undefined, { signal });
      return matchSound(heard.get(a.path)!, heard.get(b.path)!);
    });
    const plan = {
      ...syncedPlan(placement, (path) => heard.get(path)!.signature),
      levelsDb: rig.map((paths) => talkLevelDb(paths.map((path) => heard.get(path)!.envelope))),
    };
    for (const file of placedFiles(plan)) await saveEnvelope(workFolder, file, heard.get(file.path)!, signal);
    await replaceFile(join(workFolder, SYNCED_FILE), JSON.stringify(plan), signal);
    return plan;
  });
}

/** The envelope of each file. Those that the folder lacks, as after a plan came from a project, are made anew. */
export async function envelopesOf(run: ShootRun, files: readonly PlacedFile[]): Promise<Envelope[]> {
  const saved = await Promise.all(files.map((file) => loadEnvelope(run.workFolder, file)));
  const missing = files.filter((_, index) => !saved[index]);
  if (missing.length === 0) return saved as Envelope[];
  return withSound(
    run,
    missing.map(({ path }) => path),
    async (heard) => {
      for (const file of missing) await saveEnvelope(run.workFolder, file, heard.get(file.path)!, run.signal);
      return files.map(({ path }, index) => saved[index] ?? heard.get(path)!.envelope);
    },
  );
}
