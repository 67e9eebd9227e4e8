import { clamp } from '../../../shared/general/clamp.ts';
import { masterAudioIndex, preferring } from '../../../shared/multicam/cameras.ts';
import type { Span } from '../../../shared/records/time.ts';
import { encodeAudio, type SoundSource } from '../../compose/audio/encodeAudio.ts';
import { SOUND_RATE } from '../../compose/encoding.ts';
import { fileRuns, placedFiles } from '../placement.ts';
import type { ShootPlan } from '../shootPlan.ts';
import type { ShootRun } from '../shootRun.ts';

/** A stretch of the master that plays from second `at` of the output. */
export interface Played extends Span {
  at: number;
}

interface SoundOrder {
  stretches: readonly Played[];
  output: string;
  signal: AbortSignal;
  /** Default: up to the end of the last stretch. */
  lengthSec?: number;
  encoding?: readonly string[];
  /** Whose sound is heard, the first one's wherever it has any. Default: the sound camera, then the others. */
  cameras?: readonly number[];
}

/** Turning a distant microphone up further brings more hiss than voice. */
const MOST_GAIN_DB = 12;
const SEAM_SEC = 1e-6;

/** Shots that follow each other in the master are one stretch: the sound must not dip where the picture cuts. */
function unbroken(stretches: readonly Played[]): Played[] {
  const joined: Played[] = [];
  for (const { start, end, at } of stretches) {
    const last = joined.at(-1);
    if (last && Math.abs(start - last.end) < SEAM_SEC) last.end = end;
    else joined.push({ start, end, at });
  }
  return joined;
}

/** The sound of these stretches on the master's clock. Where the sound camera didn't run, another stands in, as loud. */
export async function encodeMasterSound(run: ShootRun, plan: ShootPlan, order: SoundOrder): Promise<void> {
  const { stretches, cameras = preferring(plan.cameras, masterAudioIndex(plan)), lengthSec, ...work } = order;
  const placed = placedFiles(plan).filter(({ camera }) => cameras.includes(camera));
  const probed = await run.probeAll(placed.map(({ path }) => path));
  const levelOf = (camera: number): number => plan.levelsDb?.[camera] ?? 0;
  const sources: SoundSource[] = placed.map(({ camera, rate }, index) => ({
    ...probed[index]!,
    clockRate: rate,
    gainDb: clamp(levelOf(cameras[0]!) - levelOf(camera), -MOST_GAIN_DB, MOST_GAIN_DB),
  }));
  const silence = sources.push({ path: '', media: { audio: null } }) - 1;
  const heard = placed.filter((_, index) => probed[index]!.media.audio);
  const last = stretches.at(-1)!;
  await encodeAudio({
    ...work,
    sources,
    stretches: unbroken(stretches).flatMap((played) =>
      fileRuns(heard, cameras, played, 0).map(({ start, end, file }) => {
        const ahead = file ? file.atZero / file.rate : 0;
        const source = file ? placed.indexOf(file) : silence;
        return { source, start: start + ahead, end: end + ahead, at: played.at + start - played.start };
      }),
    ),
    samples: Math.round((lengthSec ?? last.at + last.end - last.start) * SOUND_RATE),
    music: null,
    ffmpeg: run.ffmpeg,
  });
}
