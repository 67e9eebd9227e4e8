/*
 * Reads a source's length, sound, colour and tile size with ffprobe and keeps them as a JSON file
 * named after the key. A reader call looks at the stored file first and probes only when that
 * gives nothing usable; calls for the same key at the same time share one run. A failed probe
 * gives null and stores nothing.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createSingleFlight } from '../../../shared/general/singleFlight.ts';
import { CLOCK_ENTRIES } from '../../../shared/media/fileClock.ts';
import { durationOf } from '../probes/durationProbe.ts';
import { displayRotation, readProbe } from '../probes/streamFacts.ts';
import type { MediaTools } from '../tools/mediaTools.ts';
import { type TileSize, tileSizeFor } from './tileSize.ts';

/** What the timeline needs to know of a source; asked once for each version of a file. */
export interface SourceMeta extends TileSize {
  /** 0 when the file doesn't tell. */
  durationSec: number;
  hasAudio: boolean;
  hdr?: string | undefined;
}

const probeArgs = (path: string): string[] => [
  ...['-v', 'error'],
  ...['-show_entries', 'stream=codec_type,width,height,sample_aspect_ratio,color_transfer'],
  ...['-show_entries', 'stream_side_data=rotation'],
  ...['-show_entries', CLOCK_ENTRIES],
  ...['-of', 'json', path],
];

function parseSourceMeta(output: string): SourceMeta | null {
  const file = readProbe(output);
  if (!file) return null;
  // A source without a video stream still gets an answer: its width and height become 0, for which
  // tileSizeFor falls back to the default proportions.
  const { video = {}, audio, durationSec, hdr } = file;
  return {
    durationSec: durationSec ?? 0,
    hasAudio: audio !== undefined,
    hdr,
    ...tileSizeFor({
      width: Number(video.width) || 0,
      height: Number(video.height) || 0,
      sampleAspect: video.sample_aspect_ratio,
      rotation: displayRotation(video.side_data_list) ?? 0,
    }),
  };
}

async function readMeta(file: string): Promise<SourceMeta | null> {
  try {
    const meta = JSON.parse(await readFile(file, 'utf8')) as SourceMeta;
    // A drive that was slow once would else leave the recording without pictures for good.
    return meta.tileW > 0 && meta.durationSec > 0 ? meta : null;
  } catch {
    return null;
  }
}

export type SourceMetaReader = (key: string, path: string) => Promise<SourceMeta | null>;

export function createSourceMeta(tools: MediaTools, folder: string): SourceMetaReader {
  const runs = createSingleFlight<SourceMeta | null>();

  const probeSource = async (path: string, file: string): Promise<SourceMeta | null> => {
    const told = await tools.run('ffprobe', probeArgs(path)).then(
      ({ output }) => parseSourceMeta(output),
      () => null,
    );
    // Zero stands for an unknown length, hence "||" and not "??": the slower durationOf is asked
    // only then.
    const meta = told && { ...told, durationSec: told.durationSec || (await durationOf(tools, path)) };
    // A result whose length is still 0 is written too, but readMeta turns it down, so the next
    // call probes again. A failed write only costs another probe.
    if (meta) {
      await mkdir(folder, { recursive: true })
        .then(() => writeFile(file, JSON.stringify(meta)))
        .catch(() => {});
    }
    return meta;
  };

  return (key, path) => {
    const file = join(folder, `${key}.meta.json`);
    return runs.run(key, async () => (await readMeta(file)) ?? probeSource(path, file));
  };
}
