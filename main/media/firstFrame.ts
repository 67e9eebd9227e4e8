import { existsSync } from 'node:fs';
import { mkdir, readFile, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { createSingleFlight } from '../../shared/general/singleFlight.ts';
import { createSlots } from '../lanes/slots.ts';
import { isSafeLocalInput } from '../paths/guards.ts';
import { sourceKey } from './fileVersion.ts';
import { jpegColours } from './jpegColours.ts';
import { probeStream } from './probes/streamProbe.ts';
import type { MediaTools } from './tools/mediaTools.ts';

const THUMB_CONCURRENCY = 2;
/** By the shape in which the picture is shown: its stored pixels need not be square. */
const SQUARE_PIXELS = ['scale=540:2*round(270/dar)', 'setsar=1'];

/** The first picture of a video as a data URL, or null. Never fails. */
export function createFirstFrame(tools: MediaTools, folder: string) {
  const thumbSlots = createSlots(THUMB_CONCURRENCY);
  const runs = createSingleFlight<void>();

  const make = async (path: string, file: string): Promise<void> => {
    // A run that breaks off must not leave half a picture under the name that is served from then on.
    const partial = `${file}.part`;
    // Not by the shared probe: with that, a drive that stopped answering kept the host from ending.
    const hdr = (await probeStream(tools, path))?.hdr;
    const filters = [...SQUARE_PIXELS, ...jpegColours(hdr)].join(',');
    const args = ['-y', '-i', path, '-map', '0:V:0', '-frames:v', '1', '-vf', filters, '-f', 'image2'];
    try {
      await tools.run('ffmpeg', [...args, partial]);
      await rename(partial, file);
    } finally {
      await rm(partial, { force: true });
    }
  };

  return async (path: unknown): Promise<string | null> => {
    if (!isSafeLocalInput(path)) return null;
    try {
      await mkdir(folder, { recursive: true });
      const file = join(folder, `${await sourceKey(path)}.jpg`);
      if (!existsSync(file)) await runs.run(file, () => thumbSlots.run(() => make(path, file)));
      return `data:image/jpeg;base64,${(await readFile(file)).toString('base64')}`;
    } catch {
      return null;
    }
  };
}
