import { createSingleFlight } from '../../../shared/general/singleFlight.ts';
import { CLOCK_ENTRIES } from '../../../shared/media/fileClock.ts';
import { createSlots } from '../../lanes/slots.ts';
import { isSafeLocalInput } from '../../paths/guards.ts';
import type { MediaTools } from '../tools/mediaTools.ts';
import { readProbe } from './streamFacts.ts';
import type { StreamProbe } from './streamProbe.ts';

const FFPROBE_TIMEOUT_MS = 10_000;
const DURATION_PROBES_AT_ONCE = 4;

const DURATION_ARGS = ['-v', 'error', '-show_entries', CLOCK_ENTRIES, '-of', 'json'];

const PACKET_ARGS = [
  ...['-v', 'error', '-select_streams', 'v:0', '-show_entries', 'packet=pts_time'],
  ...['-of', 'default=nokey=1:noprint_wrappers=1'],
];

/** Seconds of a file, 0 when it can't be read. */
export async function durationOf(tools: MediaTools, path: string): Promise<number> {
  const ask = async (args: readonly string[]): Promise<string> =>
    (await tools.run('ffprobe', [...args, path], { limitMs: FFPROBE_TIMEOUT_MS })).output.trim();
  try {
    const file = readProbe(await ask(DURATION_ARGS));
    if (!file) return 0;
    if (file.durationSec) return file.durationSec;
    // Browsers record without writing down a length: the last picture tells it.
    const lastSec = Number.parseFloat((await ask(PACKET_ARGS)).split('\n').at(-1)!);
    return Math.max(0, lastSec - file.startSec) || 0;
  } catch {
    return 0;
  }
}

/** A duration probe with a cache and a limit on parallel runs. Never fails. */
export function createDurationProbe(tools: MediaTools, streams: Pick<StreamProbe, 'known' | 'isUnchanged'>) {
  const durationProbeSlots = createSlots(DURATION_PROBES_AT_ONCE);
  const durationProbes = createSingleFlight<number>();
  const interactiveDurationProbes = createSingleFlight<number>();

  return async (path: unknown, options?: unknown): Promise<number> => {
    if (!isSafeLocalInput(path)) return 0;
    const known = streams.known(path)?.durationSec;
    // Cameras count from 1 on every card: another video may have come under the same name.
    if (known && (await streams.isUnchanged(path))) return known;
    // Somebody who waits for the answer must never stand behind a whole folder's probes.
    if ((options as { interactive?: unknown } | null | undefined)?.interactive === true) {
      return interactiveDurationProbes.run(path, () => durationOf(tools, path));
    }
    return (
      durationProbes.pending(path) ??
      interactiveDurationProbes.pending(path) ??
      durationProbes.run(path, () => durationProbeSlots.run(() => durationOf(tools, path)))
    );
  };
}
